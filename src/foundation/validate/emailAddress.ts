const MAX_LENGTH = 254;

/** Marks that change the reading direction would let an address look like another one. */
const LOCAL_PART = /^[^\s\p{Cc}\p{Cs}\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069@]+$/u;

// Names in scripts such as Tamil end in a vowel sign, which is a mark of the letter before it.
const LETTER = String.raw`[\p{L}\p{Nd}\u3007]\p{M}*`;
const INNER = String.raw`[\p{L}\p{M}\p{Nd}\u3007\u00b7\u0375\u05f3\u05f4\u30fb\u200c\u200d-]*`;
const LABEL = new RegExp(`^${LETTER}(?:${INNER}${LETTER})?$`, 'u');
const LAST_LABEL = /^(?:(?:\p{L}\p{M}*){2,}|xn--[a-z\d-]*[a-z\d])$/iu;

/** Whether the text is an address that mail can be sent to, in Latin letters or not. */
export function isEmailAddress(text: string): boolean {
  const [local = '', domain, ...rest] = text.split('@');
  if (text.length > MAX_LENGTH || domain === undefined || rest.length > 0) return false;
  const labels = domain.split('.');
  return (
    LOCAL_PART.test(local) &&
    labels.length > 1 &&
    labels.every((label) => LABEL.test(label)) &&
    LAST_LABEL.test(labels.at(-1)!.normalize('NFC'))
  );
}
