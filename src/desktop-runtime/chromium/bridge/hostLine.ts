import { decodeValue, encodeValue } from '../../../foundation/ports/valueCodec.ts';
import type { ToBridge, ToHost } from './messages.ts';

declare const tambHost: (text: string) => void;

export interface HostLine {
  /** Throws for a value that can't cross. */
  say(message: ToHost): void;
  moveTo(socketAddress: string): void;
}

/** A document's way to the host. */
export function createHostLine(hear: (message: ToBridge) => void, onBroken: () => void): HostLine {
  let send = tambHost;
  return {
    say: (message) => send(encodeValue(message)),
    moveTo(socketAddress) {
      const socket = new WebSocket(socketAddress);
      socket.onopen = () => {
        tambHost(encodeValue(['moved'] satisfies ToHost));
        send = (text) => socket.send(text);
      };
      socket.onmessage = ({ data }) => hear(decodeValue(data as string) as unknown as ToBridge);
      socket.onclose = () => {
        send = tambHost;
        onBroken();
      };
    },
  };
}
