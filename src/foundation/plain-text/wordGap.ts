const unspacedScript = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}。、，！？ー]/u;

/** What belongs between two pieces of spoken text: a space, unless there is one, punctuation follows, or the script has none between words. */
export function wordGap(before: string, text: string): '' | ' ' {
  const [last, first] = [before.slice(-1), text.slice(0, 1)];
  const needsNone =
    !/[^\s([]/.test(last) ||
    !/[^\s.,;:!?)\]]/.test(first) ||
    (unspacedScript.test(last) && unspacedScript.test(first));
  return needsNone ? '' : ' ';
}
