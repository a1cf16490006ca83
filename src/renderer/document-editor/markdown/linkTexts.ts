/** Null for a text with code in it, where a backslash would show. */
const escaped = (text: string): string | null =>
  text.includes('`') ? null : text.replace(/\\.|[[\]]/gs, (sign) => (sign.length > 1 ? sign : `\\${sign}`));

/** The position of the bracket that the end of the text closes. */
function openingBracket(text: string): number {
  let depth = 0;
  for (let at = text.length - 1; at >= 0; at--) {
    if (text[at - 1] === '\\') at--;
    else if (text[at] === ']') depth++;
    else if (text[at] === '[' && depth-- === 0) return at;
  }
  return -1;
}

/** Escapes the brackets around and inside of links to one address. Null when there is nothing to rewrite, or no safe way. */
export function escapeLinkTexts(markdown: string, href: string, linkText?: string): string | null {
  const closing = `](${href})`;
  let written = '';
  let pending = '';
  let rest = markdown;
  let hasRewritten = false;
  for (let end = rest.indexOf(closing); end >= 0; end = rest.indexOf(closing)) {
    const before = rest.slice(0, end);
    const isExpected = linkText === undefined || before.endsWith(`[${linkText}`);
    const opening =
      linkText === undefined ? openingBracket(before) : isExpected ? end - linkText.length - 1 : -1;
    rest = rest.slice(end + closing.length);
    if (opening < 0 || opening + 1 === end) {
      pending += before + closing;
      continue;
    }
    const plain = escaped(pending + before.slice(0, opening));
    const label = escaped(before.slice(opening + 1));
    if (plain === null || label === null) return null;
    written += `${plain}[${label}${closing}`;
    pending = '';
    hasRewritten = true;
  }
  const end = escaped(pending + rest);
  return hasRewritten && end !== null ? written + end : null;
}
