const NOT_ASCII = /\P{ASCII}/u;
/** Two characters of three bytes each: text in a double-byte code page hardly ever looks like that. */
const THREE_BYTE_PAIR = /(?:[\xe0-\xef][\x80-\xbf]{2}){2}/;

export interface Utf8RunDetector {
  note(text: string, bytes?: Buffer): void;
  isUtf8Text(): boolean;
  reset(): void;
}

/** Tells UTF-8 with a damaged byte from text in a code page, by whether it reads as that page's script. */
export function createUtf8RunDetector(scriptCharacter: RegExp, doubleByte: boolean): Utf8RunDetector {
  const character = `(?:${scriptCharacter.source})`;
  const [atStart, atEnd, pair] = [`^${character}`, `${character}$`, `${character}{2}`].map(
    (source) => new RegExp(source, 'u'),
  ) as [RegExp, RegExp, RegExp];
  let isUtf8 = false;
  let hasMetNonAscii = false;
  let endedInScript = false;
  return {
    note(text, bytes) {
      if (text === '' || isUtf8) return;
      const first = hasMetNonAscii ? undefined : NOT_ASCII.exec(text)?.[0];
      if (first) {
        hasMetNonAscii = true;
        isUtf8 = atStart.test(first);
      }
      isUtf8 ||=
        (endedInScript && atStart.test(text)) ||
        pair.test(text) ||
        (doubleByte && THREE_BYTE_PAIR.test(bytes?.toString('latin1') ?? ''));
      endedInScript = atEnd.test(text);
    },
    isUtf8Text: () => isUtf8,
    reset() {
      isUtf8 = hasMetNonAscii = endedInScript = false;
    },
  };
}
