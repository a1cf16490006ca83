/** At most so many code units from the start of a text, which never cuts a character in two. */
export const textStart = (text: string, mostUnits: number): string =>
  text.slice(0, mostUnits).replace(/[\uD800-\uDBFF]$/, '');

export const cutWithEllipsis = (text: string, limit: number): string =>
  text.length > limit ? `${textStart(text, limit)}…` : text;
