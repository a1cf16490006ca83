import type { CanvasFrameMessage } from '../../../contracts/bridges/canvasMessages.ts';
import { canvasFrameMessage, canvasPageMessage } from '../../../foundation/frames/canvasFrame.ts';

const post = parent.postMessage.bind(parent) as (message: unknown, target: string) => void;

/** Tells the page. What can't be told mustn't stop the canvas. */
export function tell(
  kind: CanvasFrameMessage['kind'],
  fields?: object,
  type = canvasFrameMessage(kind),
): void {
  try {
    post({ ...fields, type }, '*');
  } catch {
    // Its fields hold something that can't be sent, such as a function.
  }
}

export type PageMessage = Partial<Record<string, unknown>>;

/** Hears one kind of message from the page, and nothing from anybody else. */
export function hear(name: string, fn: (message: PageMessage) => void): () => void {
  const listener = ({ source, data }: MessageEvent<PageMessage | null>) => {
    if (source === parent && data?.type === canvasPageMessage(name)) fn(data);
  };
  addEventListener('message', listener);
  return () => removeEventListener('message', listener);
}
