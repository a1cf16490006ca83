/** How an approval names a text message: the chat, or else the handle, on the first line, then the text. */
export const messagesSendTarget = ({
  to,
  chatId,
  text,
}: {
  to?: string;
  chatId?: string;
  text: string;
}): string => `${chatId || to || ''}\n${text}`;

export function splitMessagesSendTarget(target: string): { recipient: string; text: string } {
  const [recipient = '', ...lines] = target.split('\n');
  return { recipient, text: lines.join('\n') };
}

const MAX_LINE_LENGTH = 320;

/** One line without invisible characters. */
export function parseGrantLine(value: unknown): string | null {
  const line = typeof value === 'string' ? value.trim() : '';
  return line === '' || line.length > MAX_LINE_LENGTH || /[\p{C}\p{Zl}\p{Zp}]/u.test(line) ? null : line;
}

/** A handle, a chat or a bundle id, in the one spelling under which its grant is kept. */
export function parseGrantRecipient(value: unknown): string | null {
  const line = parseGrantLine(value);
  if (line === null) return null;
  if (/^\+?[\d ().-]*\d$/.test(line)) return line.replace(/[ ().-]/g, '');
  if (/\s/.test(line)) return null;
  return line.includes('@') ? line.toLowerCase() : line;
}
