/** Ids become parts of paths and addresses, so what would mean something there is refused. */
export const parseAgentId = (value: unknown): string | null =>
  typeof value === 'string' && isPlainSegment(value) ? value : null;

const isPlainSegment = (text: string): boolean =>
  text !== '' && text === text.trim() && !/[/\\\0]/.test(text) && text !== '.' && text !== '..';
