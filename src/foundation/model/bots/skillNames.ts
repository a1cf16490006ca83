/** Two skills are the same when their keys are. Empty for a name without a letter or digit. */
export const skillKeyOf = (name: string): string =>
  name
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, '-')
    .replace(/^-|-$/g, '');

/** `weekly-report` reads "Weekly report". A name that was written as words stays as it is. */
export function skillTitleOf(name: string, locale: string): string {
  const trimmed = name.trim();
  if (/[\s\p{Lu}]/u.test(trimmed)) return trimmed;
  return trimmed.replace(/[-_]+/g, ' ').replace(/^./u, (first) => first.toLocaleUpperCase(locale));
}
