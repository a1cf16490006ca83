import type { Clock, Handle } from '../../foundation/clock.ts';
import type { GatewayEvent } from '../../contracts/coordinator/gatewayWire.ts';
import type { Response } from '../serving/loopback.ts';

/** What a bad connection can do to an event. */
export type EventDisturbance =
  'split-separator' | 'split-character' | 'after-malformed' | 'repeated' | 'lost';

export interface EventStream {
  send(event: GatewayEvent, disturbance?: EventDisturbance): void;
  /** Stays open and says nothing more. */
  silence(): void;
  end(): void;
}

const HEARTBEAT_MS = 10_000;
const CUT_MS = 200;

export function openEventStream(response: Response, deps: { clock: Clock; ended: () => void }): EventStream {
  let isSilent = false;
  let heartbeat: Handle;
  /** The bytes after a cut. They wait, or the reader would get both halves at once. */
  let held: Buffer[] | undefined;
  const write = (bytes: Buffer) => {
    if (held) held.push(bytes);
    else if (!isSilent && !response.destroyed && !response.writableEnded) response.write(bytes);
  };
  const writeInTwo = (bytes: Buffer, cut: number) => {
    if (held) return void held.push(bytes);
    write(bytes.subarray(0, cut));
    held = [bytes.subarray(cut)];
    deps.clock.schedule(CUT_MS, () => {
      const rest = Buffer.concat(held ?? []);
      held = undefined;
      write(rest);
    });
  };
  const beat = () => {
    write(Buffer.from(': still here\n\n'));
    heartbeat = deps.clock.schedule(HEARTBEAT_MS, beat);
  };

  response.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-store' });
  response.on('close', () => {
    heartbeat.dispose();
    deps.ended();
  });
  beat();

  return {
    send(event, disturbance) {
      const bytes = Buffer.from(`data: ${JSON.stringify(event)}\n\n`);
      switch (disturbance) {
        case undefined:
          return write(bytes);
        case 'split-separator':
          return writeInTwo(bytes, bytes.length - 1);
        case 'split-character':
          return writeInTwo(bytes, firstWideCharacter(bytes) + 1);
        case 'after-malformed':
          write(Buffer.from('data: {"channel":\n\n'));
          return write(bytes);
        case 'repeated':
          write(bytes);
          return write(bytes);
        case 'lost':
      }
    },
    silence() {
      isSilent = true;
    },
    end: () => void response.end(),
  };
}

/** Index of the first character that takes several bytes. */
export const firstWideCharacter = (bytes: Uint8Array): number => bytes.findIndex((byte) => byte > 0x7f);
