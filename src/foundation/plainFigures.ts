const isFigure = (code: number) => /\p{Nd}/u.test(String.fromCodePoint(code));

/** Full-width forms have the same order as ASCII. */
const narrow = (wide: string) =>
  wide === '。' ? '.' : String.fromCharCode(wide.charCodeAt(0) - ('！'.charCodeAt(0) - '!'.charCodeAt(0)));

/** Figures of any script as 0 to 9: "٤٢", "४२", and the "４２．５" of a Japanese input method, with its signs. */
export const plainFigures = (text: string): string =>
  text.replaceAll(/[！-～。]/g, narrow).replaceAll(/(?![0-9])\p{Nd}/gu, (figure) => {
    // The figures of each script follow each other, from nought to nine.
    const code = figure.codePointAt(0)!;
    let value = 0;
    while (isFigure(code - value - 1)) value++;
    return String(value % 10);
  });
