/*
 * Checks key derivation, encrypted blocks and files, and RSA, by round trips and against values
 * made elsewhere. The fixed values catch a change of format that encrypting and decrypting with
 * the same code would hide. Keys from DeriveKey go into EncryptData, DecryptData and
 * EncryptFileTo, while the RSA tests share the decoded keys at the top. Failure shows as a result
 * that tests false.
 */
#include <gtest/gtest.h>

#include "foundation/binary/base64.h"
#include "foundation/binary/protected_data.h"
#include "foundation/binary/rsa.h"
#include "foundation/files/path.h"
#include "support/test_home.h"

namespace {

std::string Hex(const ProtectionKey& key) {
  std::string text;
  for (const unsigned char byte : key) {
    // The high four bits come first, so a 32-byte key becomes 64 digits in the order the published
    // values use.
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

// Made with openssl: a key of 1024 bits, and a text encrypted with it.
const std::string kPrivateKey = Base64Decode(
    "MIICrDLTVFPGUpdvxbhN8h0KZRIGDKCGVl9tizYeAgJWAsUKOKG39yBKo0CsFnolT0FSvoiefeh0yrUvtd/z21DgZjmI"
    "ViUMA82mtOVLU5ySPcatCh+rVaYtV/hL2yYwgvsRXaZQSWnD5XsUWJ+CS82FTXGW0TAr94EY/JNQnKpt+8BnvgRCE/7M"
    "gQ1CAq+4KJDhjKQANCy0JZyYw4QOLLU7ahVXAgMBAAECgYBfYzasSGzxDzdp79imyIzzRjuNpyUimR+XIoLWJnYx53VP"
    "cVy4e5zbpd5lgGGPaa7HIiuaemdF9n9oNnQyJNO9l11Qd2Ee1skxwZ/UXfmn2mRNUvaKEhGoue42QD2KzcyhD+4b+qMC"
    "eqVALD6Lb+WPzEHSX+jPMwTAx+Scy1p0gQJBANXqU4B59Xk/csVA51dumhJZWhWPgxh3jcoV5ZdwY53/RZd+7UhCkzr6"
    "hpXYwax20vQR16Pf6gDX1ABreYlMyXECQQDDDHXIEW44PPjfobLa4cQwNeVc/qNOsOSp9fY2LOMiEDt/vR1rJ8bMODk/"
    "y0lN6DFpkE6ytC1Eu3lLGIdUTidHAkA9JFjxo+pR2ZzIXKDDEM3g6MEi4H4sBB/23wNcobcXddtCTfksajsC5JCLTAUv"
    "clchg+gK4vlTfF0QMafvYo9BAkAubx7zHEMzHEDbbHFZ7nl4SLxr4Ssbpr0pQSb2SsVf7KFdjbYdNoD7ST9H0quG4oow"
    "6Wvy2zYTsNX1bMd66IgtAkBLbsRk14nRhLHjGPXxTzts2Rr6ZZ/2w60+jZuVL1YOdeID1QaBP+sdt2XKxTTWeFOF48SX"
    "yVzrzI+JmRBOnvGy");
const std::string kPublicKey = Base64Decode(
    "MIGfMA0GCSqGSIb3DQEBAQUAA4GNADCBiQKBgQCi++cCDLdQMxoJmyewjpaZGnL7/JnysXHP59NQLjcbB1YlDAPNprTl"
    "S1Ockj3GrQofq1WmLVf4S9smMIL7EV2mUElpw+V7FFifgkvNhU1xltEwK/eBGPyTUJyqbfvAZ74EQhP+zIENQgKvuCiQ"
    "4YykADQstCWcmMOEDiy1O2oVVwIDAQAB");
const std::string kCipher = Base64Decode(
    "C4VpdrY6WhvS1LKDW+A1Ghle0Dpmr5es+qOaIVOYtgmgHM9jZ5xRt6Wzuk68FwmMZ/NFSm4diSZjeDchZ/wuFsoy72fA"
    "z2jMFnSnuamHm/7MltoBAtEWkYMybl3x7TmTfc/lvfxM9sNFxl854GFpMxfJz/XzKGNCbRT+KCoF10s=");
// The same keys without the frame that names their kind.
const std::string kBarePrivateKey = kPrivateKey.substr(26);
// Both offsets count decoded bytes, not Base64 letters. Constants in one file are built from top
// to bottom, so these cuts must stay below the full keys.
const std::string kBarePublicKey = kPublicKey.substr(22);

}  // namespace

TEST(ProtectedData, DerivesThePublishedKeys) {
  // RFC 7914, section 11
  EXPECT_EQ(Hex(DeriveKey("passwd", "salt", 1)),
            "55ac046e56e3089fec1691c22544b605f94185216dde0465e68b9d57c20dacbc");
  EXPECT_EQ(Hex(DeriveKey("Password", "NaCl", 80000)),
            "4ddcd8f60b98be21830cee5ef22701f9641a4418d04c0414aeff08876b34ab56");
  // A round count of 0 is treated as 1 instead of failing or giving a different key.
  EXPECT_EQ(DeriveKey("passwd", "salt", 0), DeriveKey("passwd", "salt", 1));
}

TEST(ProtectedData, OpensABlockMadeElsewhere) {
  // This block stands for data already stored: if DecryptData stops opening it, the format or the
  // derivation has changed, even when the round trips below still pass.
  const std::string block = Base64Decode(
      "/////////////////////lbQxYE9pA91pl6DArL24VofTh0rYT4bgnmM+ZxwE4h519P1Vso87HPnfp2Jan/yTXnrePsF"
      "KaPcNssAm4nMkRa+9wn5DzSBfA+woaLfL0AP1vwYYg==");
  EXPECT_EQ(DecryptData(DeriveKey("passwd", "salt", 1), block),
            "The text of a stored secret, longer than two blocks.");
}

TEST(ProtectedData, OpensOnlyUnchangedBlocksWithTheirKey) {
  const ProtectionKey key = DeriveKey("a", "b", 1), other = DeriveKey("a", "c", 1);
  // The 48 added bytes do not depend on the length of the data: 17 bytes give 65, with no rounding
  // up to a full cipher block.
  for (const size_t size : {0, 17}) {
    const std::string data(size, '\0');
    std::string block = EncryptData(key, data);
    EXPECT_EQ(block.size(), size + 48);
    // Equal data must not give equal blocks, so something in the block has to be fresh for each
    // call.
    EXPECT_NE(block, EncryptData(key, data));
    EXPECT_EQ(DecryptData(key, block), data);
    EXPECT_FALSE(DecryptData(other, block));
    for (size_t bit = 0; bit < 8 * block.size(); ++bit) {
      // % binds tighter than <<, so bit 10 flips the mask 4 in byte 1. The second flip restores
      // the byte: one bit is wrong at a time, and the block is whole again when its last byte is
      // cut off.
      block[bit / 8] ^= 1 << bit % 8;
      EXPECT_FALSE(DecryptData(key, block));
      block[bit / 8] ^= 1 << bit % 8;
    }
    EXPECT_FALSE(DecryptData(key, block.substr(0, block.size() - 1)));
  }
  // An empty block lacks even the 48 bytes that encrypted empty data has.
  EXPECT_FALSE(DecryptData(key, {}));
}

TEST(ProtectedData, EncryptsFiles) {
  const JOV_Path folder(MakeTestFolder()), source(folder.GetPathText() + "/a"),
      target(folder.GetPathText() + "/b");
  const ProtectionKey key = DeriveKey("a", "b", 1);
  ASSERT_TRUE(target.WriteFile("old", true));
  // The source does not exist yet, and this failure must leave the old content of the target in
  // place.
  EXPECT_FALSE(EncryptFileTo(key, source, target));
  EXPECT_EQ(target.ReadFile(), "old");
  ASSERT_TRUE(source.WriteFile("content", true));
  EXPECT_TRUE(EncryptFileTo(key, source, target));
  EXPECT_EQ(DecryptData(key, *target.ReadFile()), "content");
  // Here the source is readable and the failure comes from the target, which is a folder.
  EXPECT_FALSE(EncryptFileTo(key, source, folder));
}

TEST(Rsa, WorksWithOtherProgramsKeys) {
  for (const std::string& key : {kPrivateKey, kBarePrivateKey})
    EXPECT_EQ(RsaDecrypt(kCipher, key), "a session key");
  for (const std::string& key : {kPublicKey, kBarePublicKey}) {
    const auto first = RsaEncrypt("a session key", key), second = RsaEncrypt("a session key", key);
    ASSERT_TRUE(first && second);
    EXPECT_EQ(first->size(), 128u);
    // The padding is random, so two results for one text differ, and the check has to decrypt them
    // rather than compare them with kCipher.
    EXPECT_NE(first, second);
    EXPECT_EQ(RsaDecrypt(*first, kPrivateKey), "a session key");
  }
}

TEST(Rsa, RefusesWhatDoesNotFit) {
  // PKCS #1 padding takes at least 11 of the 128 bytes, which leaves 117 for the text.
  EXPECT_TRUE(RsaEncrypt(std::string(117, 'x'), kPublicKey));
  EXPECT_FALSE(RsaEncrypt(std::string(118, 'x'), kPublicKey));
  // 1 - 11 is below zero and would wrap to a huge limit in unsigned arithmetic, so even an empty
  // text has to be refused here.
  EXPECT_FALSE(RsaEncrypt("", "\x30\x06\x02\x01\x0F\x02\x01\x03")) << "a modulus of one byte";
  EXPECT_FALSE(RsaDecrypt(kCipher.substr(1), kPrivateKey));
  std::string damaged = kPrivateKey;
  // Flips a single bit inside the key and leaves its length as it was.
  damaged[100] ^= 4;
  for (const std::string& key :
       {std::string(), std::string("key"), damaged, kPrivateKey.substr(0, 300)}) {
    EXPECT_FALSE(RsaEncrypt("x", key));
    EXPECT_FALSE(RsaDecrypt(kCipher, key));
  }
}
