/** Ids of group chats have this form, too. The result is the one spelling under which a canvas is kept. */
export function parseCanvasId(text: string): { ok: true; value: string } | { ok: false } {
  const value = text.trim().toLowerCase();
  return /^[a-z0-9][a-z0-9_-]{0,127}$/.test(value) ? { ok: true, value } : { ok: false };
}
