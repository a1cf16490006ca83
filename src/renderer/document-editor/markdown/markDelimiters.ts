const MARK = String.raw`(\*{1,3}|_{1,3}|~~)`;
const UNDERLINE = String.raw`(?<![^\s*_~])(\+\+)`;

// A closing delimiter that was written inside the code, link text or image text before it.
const IN_CODE = String.raw`((?:[^\`\n]|\`[^\`\n]*\`)*?)\`([^\`\n]*)\1\`(?!\]\()`;
const IN_LINK = String.raw`([^[\n]*)\[([^\]\n]*)\1\]\(([^)\n]*)\)`;
const IN_IMAGE = String.raw`([^!\n]*)!\[([^\]\n]*)\1\]\(([^)\n]*)\)`;

const REWRITES: readonly (readonly [RegExp, string])[] = [
  [new RegExp(MARK + IN_CODE, 'g'), '$1$2`$3`$1'],
  [new RegExp(UNDERLINE + IN_CODE, 'g'), '$1$2`$3`$1'],
  [new RegExp(MARK + IN_LINK, 'g'), '$1$2[$3]($4)$1'],
  [new RegExp(UNDERLINE + IN_LINK, 'g'), '$1$2[$3]($4)$1'],
  [new RegExp(MARK + IN_IMAGE, 'g'), '$1$2![$3]($4)$1'],
  [new RegExp(UNDERLINE + IN_IMAGE, 'g'), '$1$2![$3]($4)$1'],
];

/** Moves delimiters out to where they close their mark. It can't tell them from code that holds a star. */
export const fixMarkDelimiters = (markdown: string): string =>
  REWRITES.reduce((text, [pattern, replacement]) => text.replace(pattern, replacement), markdown);
