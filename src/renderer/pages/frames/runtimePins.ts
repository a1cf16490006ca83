import type { RuntimePin } from '../../../foundation/frames/canvasFrame.ts';
import { VISUALIZATION_RUNTIMES } from '../../../foundation/frames/visualizationFrame.ts';

const digestOf = async (text: string) =>
  [...new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text)))]
    .map((byte) => byte.toString(16).padStart(2, '0'))
    .join('');

/** Whether a canvas was made with exactly these builds of exactly these libraries. */
export async function arePinned(
  sources: Readonly<Record<string, string>>,
  pins: readonly RuntimePin[],
): Promise<boolean> {
  const isPinned = async (name: string) => {
    const own = pins.filter((pin) => pin.name === name);
    const source = sources[name];
    if (source === undefined || own.length === 0) return source === undefined && own.length === 0;
    const digest = await digestOf(source);
    return own.some(({ sha256 }) => sha256 === digest);
  };
  return (await Promise.all(VISUALIZATION_RUNTIMES.map(isPinned))).every(Boolean);
}
