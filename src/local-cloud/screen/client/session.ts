import type { VncSession } from '../../../contracts/bridges/vncClient.ts';
import type { ToPage, ToScreen } from '../wire.ts';
import { paint } from './paint.ts';

export interface SessionParts {
  address: URL;
  canvas: HTMLCanvasElement;
  onConnected(): void;
  onClipboard(text: string): void;
  onClosed(): void;
}

/** A class, because the app's bridge watches a session by way of its prototype. */
export class Session implements VncSession {
  readonly #parts: SessionParts;
  readonly #socket: WebSocket;

  constructor(parts: SessionParts) {
    this.#parts = parts;
    this.#socket = new WebSocket(parts.address);
    this.#socket.onopen = () => {
      parts.onConnected();
      this.requestFrame();
    };
    this.#socket.onmessage = ({ data }: MessageEvent<string>) => this.receive(data);
    this.#socket.onclose = parts.onClosed;
  }

  #send(message: ToScreen): void {
    if (this.#socket.readyState === WebSocket.OPEN) this.#socket.send(JSON.stringify(message));
  }

  /** Ends the session without telling those who follow it. */
  abandon(): void {
    this.#socket.onclose = null;
    this.#socket.close();
  }

  setQuality(level: number): void {
    this.#send({ kind: 'quality', level });
  }

  sendKey(key: string, isDown: boolean): void {
    this.#send({ kind: 'key', key, isDown });
  }

  sendPointer(x: number, y: number, buttons: number): void {
    this.#send({ kind: 'pointer', x, y, buttons });
  }

  paste(text: string): void {
    this.#send({ kind: 'paste', text });
  }

  requestFrame(): void {
    this.#send({ kind: 'frame-request' });
  }

  receive(data: string): void {
    const message = JSON.parse(data) as ToPage;
    if (message.kind === 'clipboard') return this.#parts.onClipboard(message.text);
    this.draw(message);
    this.requestFrame();
  }

  draw({ width, height, strokes }: Extract<ToPage, { kind: 'frame' }>): void {
    const pen = Object.assign(this.#parts.canvas, { width, height }).getContext('2d')!;
    for (const stroke of strokes) paint(pen, stroke);
  }
}
