import type { VncSession } from '../../../contracts/bridges/vncClient.ts';
import { loadUi } from './client.ts';

/** Whether there was a connection to do it in. */
async function inSession(act: (session: VncSession) => void): Promise<boolean> {
  const { isConnected, session } = await loadUi();
  if (isConnected && session) act(session);
  return isConnected && session !== null;
}

function press(session: VncSession, keys: readonly string[]): void {
  for (const key of keys) session.sendKey(key, true);
  for (const key of keys.toReversed()) session.sendKey(key, false);
}

export const paste = (text: string) => inSession((session) => session.paste(text));
export const sendKey = (key: string, isDown: boolean) => inSession((session) => session.sendKey(key, isDown));
export const pressChord = (keys: readonly string[]) => inSession((session) => press(session, keys));
export const typeText = (text: string) =>
  inSession((session) => {
    for (const letter of text) press(session, [letter]);
  });

/** Whether it has begun an attempt. */
export async function connectAgain(): Promise<boolean> {
  const ui = await loadUi();
  if (typeof ui.connect !== 'function' || typeof ui.readSetting !== 'function') return false;
  if (!ui.readSetting('reconnect') || ui.isConnected || ui.session) return false;
  ui.mayReconnect = true;
  ui.connect();
  return true;
}
