import { decodeValue, encodeValue } from '../../../foundation/ports/valueCodec.ts';
import type { ToBridge, ToHost } from './messages.ts';

declare const tambHost: (text: string) => void;

export interface HostLine {
  /** Throws for a value that can't cross. */
  say(message: ToHost): void;
  moveTo(address: string): void;
}

/** A socket that isn't open by then is given up. A network process that just died may leave it hanging for good. */
const OPENS_WITHIN_MS = 3_000;

/** A document's way to the host. */
export function createHostLine(hear: (message: ToBridge) => void, onBroken: () => void): HostLine {
  let used: WebSocket | null = null;
  const sayOverBinding = (message: ToHost) => tambHost(encodeValue(message));
  const breakOff = () => {
    used = null;
    onBroken();
  };
  return {
    say(message) {
      const text = encodeValue(message);
      if (used) used.send(text);
      else tambHost(text);
    },
    moveTo(address) {
      // The last socket broke, and so far only the host knows.
      if (used) breakOff();
      const socket = new WebSocket(address);
      const givingUp = setTimeout(() => {
        socket.close();
        sayOverBinding(['lost', address]);
      }, OPENS_WITHIN_MS);
      socket.onopen = () => {
        clearTimeout(givingUp);
        sayOverBinding(['moved']);
        used = socket;
      };
      socket.onmessage = ({ data }) => {
        // A port that a lost socket still brings is dead, and nobody would ever say so.
        if (used === socket) hear(decodeValue(data as string) as unknown as ToBridge);
      };
      socket.onclose = () => {
        if (used !== socket) return;
        // This goes first, or the host may answer into the broken socket.
        sayOverBinding(['lost', address]);
        breakOff();
      };
    },
  };
}
