/** A letter with Command on macOS, or with Control elsewhere, and no other modifier. */
export function isCommandKey(event: KeyboardEvent, letter: string, { isMac }: { isMac: boolean }): boolean {
  const { key, code, metaKey, ctrlKey, altKey, shiftKey } = event;
  if (metaKey !== isMac || ctrlKey === isMac || altKey || shiftKey) return false;
  // Layouts without Latin letters have their shortcuts where the US layout has them.
  return /^[a-z]$/i.test(key) ? key.toLowerCase() === letter : code === `Key${letter.toUpperCase()}`;
}
