const isFigure = (code: number) => /\p{Nd}/u.test(String.fromCodePoint(code));

/** Figures of any script as 0 to 9: "٤٢", "४२", and the "４２" of a Japanese input method. */
export const plainFigures = (text: string): string =>
  text.replaceAll(/(?![0-9])\p{Nd}/gu, (figure) => {
    // Each script's own follow each other, from nought to nine.
    const code = figure.codePointAt(0)!;
    let value = 0;
    while (isFigure(code - value - 1)) value++;
    return String(value % 10);
  });
