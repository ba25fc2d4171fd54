/*
 * Gives the visible labels and buttons of a window a letter for the keyboard where they have none.
 * GiveAccessKeys first gathers the letters that the texts already have, then adds free ones to the
 * rest, noting each as it goes so that the next view avoids it.
 */
#include <QAbstractButton>
#include <QLabel>
#include <QPushButton>
#include <algorithm>

#include "ui/native/dialog_impl.h"
#include "ui/native/form_loader.h"

namespace {

bool IsLatin(QChar c) { return c.toUpper() >= u'A' && c.toUpper() <= u'Z'; }

// Of what a letter can lead to. Return and Escape press the usual answers.
QString GetWords(const QWidget* view) {
  const auto* label = qobject_cast<const QLabel*>(view);
  const auto* button = qobject_cast<const QAbstractButton*>(view);
  const auto* answer = qobject_cast<const QPushButton*>(view);
  const bool usual = answer && (answer->isDefault() || GetViewId(view) == 'not!');
  const QString text = usual                     ? QString()
                       : button                  ? button->text()
                       : label && label->buddy() ? label->text()
                                                 : QString();
  // Not the "B" of a button.
  const auto letters = std::ranges::count_if(text, [](QChar c) { return c.isLetter(); });
  // A label needs one letter and a button two: "X:" with a buddy counts, a button "B" doesn't.
  return letters > (button ? 1 : 0) ? text : QString();
}

QChar GetLetter(const QString& text) {
  // For "&File" the sequence reads "Alt+F", so its last character is the letter, in upper case.
  const QString key = QKeySequence::mnemonic(text).toString();
  return key.isEmpty() ? QChar() : key.back();
}

// The beginnings of words first. Japanese and Chinese get a letter behind the words.
QString WithLetter(QString text, const QString& taken) {
  // With F taken, "Font size" becomes "Font &size"; with F and S taken, the second pass looks
  // inside the words and gives "F&ont size".
  const auto isFree = [&](QChar c) { return IsLatin(c) && !taken.contains(c.toUpper()); };
  for (const bool inside : {false, true})
    for (qsizetype i = 0; i < text.size(); ++i)
      if (isFree(text[i]) && (inside || i == 0 || !text[i - 1].isLetter()))
        return text.insert(i, u'&');
  // A text in an alphabet stays without a key when no letter of it is free.
  if (std::ranges::any_of(text, [](QChar c) { return c.isLetter() && c < QChar(0x3000); }))
    return text;
  // Stops at Z even if that is taken. With A taken, "幅：" becomes "幅(&B)：", the letter standing
  // before the colon.
  QChar letter = u'A';
  while (letter < u'Z' && taken.contains(letter)) letter = QChar(letter.unicode() + 1);
  const auto end = std::ranges::find_if(text, [](QChar c) { return u":：…"_qs.contains(c); });
  return text.insert(end - text.begin(), u"(&%1)"_qs.arg(letter));
}

}  // namespace

void GiveAccessKeys(QWidget* window) {
  QString taken;
  QList<QWidget*> without;
  for (QWidget* view : window->findChildren<QWidget*>()) {
    // isVisibleTo also works before the window itself is shown.
    const QString words = view->isVisibleTo(window) ? GetWords(view) : QString();
    if (words.isEmpty()) continue;
    const QChar letter = GetLetter(words);
    letter.isNull() ? without.append(view) : void(taken += letter);
  }
  for (QWidget* view : without) {
    const QString words = WithLetter(GetWords(view), taken);
    // Labels and buttons both have this property, so neither needs a cast.
    view->setProperty("text", words);
    taken += GetLetter(words);
  }
}
