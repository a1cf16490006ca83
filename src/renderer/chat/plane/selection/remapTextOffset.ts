/** Whether a point stays before or after text that is inserted right there. */
export type InsertionAffinity = 'before' | 'after';

/** Where an offset lies after the text has changed. Null when its place is gone. */
export function remapTextOffset(change: {
  oldText: string;
  newText: string;
  offset: number;
  insertionAffinity: InsertionAffinity;
}): number | null {
  const { oldText, newText, offset } = change;
  if (offset < 0 || offset > oldText.length) return null;
  if (oldText === newText) return offset;

  const shorter = Math.min(oldText.length, newText.length);
  let [prefix, suffix] = [0, 0];
  while (prefix < shorter && oldText[prefix] === newText[prefix]) prefix++;
  while (suffix < shorter - prefix && oldText.at(-1 - suffix) === newText.at(-1 - suffix)) suffix++;
  const [oldEnd, newEnd] = [oldText.length - suffix, newText.length - suffix];
  if (offset < prefix) return offset;
  if (offset > oldEnd) return offset + newEnd - oldEnd;
  if (oldEnd > prefix) return offset === prefix ? prefix : offset === oldEnd ? newEnd : null;
  if (suffix === 0) return offset;
  if (prefix === 0) return newEnd;
  return change.insertionAffinity === 'before' ? offset : null;
}
