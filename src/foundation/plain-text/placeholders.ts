/** Keeps pieces of a text out of reach while the rest is rewritten. */
export interface Placeholders {
  protect(text: string): string;
  restore(text: string): string;
}

export function createPlaceholders(): Placeholders {
  const stored: string[] = [];
  const restore = (text: string) =>
    text.replace(/\uE000(\d+)\uE001/g, (_placeholder, index: string) => stored[Number(index)] ?? '');
  return { restore, protect: (text) => `\uE000${stored.push(restore(text)) - 1}\uE001` };
}

/** A text with marks of its own could have a large piece restored over and over. */
export const withoutPlaceholderMarks = (text: string): string => text.replace(/[\uE000\uE001]/g, '');
