/** What has been typed once this key is pressed too. Null: the key writes nothing. */
export function typedWith(typed: string, { key, ctrlKey, metaKey }: KeyboardEvent): string | null {
  if (ctrlKey || metaKey) return null;
  if (key === 'Backspace') return typed.slice(0, -1);
  return key.length === 1 ? typed + key : null;
}
