const DEFINITION =
  /^ {0,3}\[(?!\^)([^[\]]{1,999})\]:[ \t]*\S+(?:[ \t]+(?:"[^"]*"|'[^']*'|\([^()]*\)))?[ \t]*$/;
const REFERENCE = /\[([^[\]]+)\](?!\()(?:\[([^[\]]*)\])?/g;

const keyOf = (label: string) => label.replace(/\s+/g, ' ').trim().toLowerCase();

/**
 * Drops the lines that define links, such as `[1]: https://…`, and keeps only the words of references to them.
 * `wasCut`: such lines may be missing, so `[words][1]` is taken for a reference all the same.
 */
export function withoutLinkDefinitions(lines: readonly string[], wasCut: boolean): readonly string[] {
  const defined = new Set<string>();
  // Within a paragraph, such a line is text.
  let beginsBlock = true;
  const kept = lines.filter((line) => {
    const label = beginsBlock ? DEFINITION.exec(line)?.[1] : undefined;
    beginsBlock = label !== undefined || line.trim() === '';
    if (label !== undefined) defined.add(keyOf(label));
    return label === undefined;
  });
  if (defined.size === 0 && !wasCut) return lines;
  return kept.map((line) =>
    line.replace(REFERENCE, (written, words: string, label: string | undefined) =>
      defined.has(keyOf(label || words)) || (wasCut && label) ? words : written,
    ),
  );
}
