import {
  type AttachedGuest,
  attachedGuest,
  type GuestEvent,
  guestEvent,
  type GuestLine,
  type GuestPartition,
} from '../../../contracts/bridges/guestLine.ts';
import type { JsonValue } from '../../../foundation/validate/json.ts';

/** The embedding page's hold on its guest. */
export interface GuestHandle {
  /** Sends a message to the guest's bridge. A document that loads later doesn't get it. */
  send(channel: string, value: JsonValue): void;
  /**
   * Runs in the guest's own world, so the answer can't be trusted. Rejects when the script throws or the guest is gone.
   */
  run(script: string): Promise<unknown>;
}

export interface OpenGuest extends GuestHandle {
  end(): void;
}

export interface GuestWish {
  url: string;
  partition: GuestPartition;
  onAttached(frame: AttachedGuest): void;
  onRefused(): void;
  onEvent(event: GuestEvent): void;
}

/** Asks the host for a guest. Nothing is heard of it after `end`, which may come before the host has answered. */
export function openGuest(line: GuestLine, wish: GuestWish): OpenGuest {
  const { url, partition } = wish;
  let isEnded = false;
  let stopListening = () => {};

  const attached = line.ask({ kind: 'attach', url, partition }).then((answer) => {
    const read = attachedGuest.check(answer, []);
    if (!read.ok) throw new Error('the host refused this guest');
    return read.value;
  });
  attached.then(
    (frame) => {
      if (isEnded) return;
      stopListening = line.onEvent((value) => {
        const event = guestEvent.check(value, []);
        if (event.ok && event.value.id === frame.id) wish.onEvent(event.value);
      });
      wish.onAttached(frame);
    },
    () => isEnded || wish.onRefused(),
  );
  // A guest that is gone has said so by an event.
  const tell = (ask: (id: number) => Promise<unknown>) =>
    void attached.then(({ id }) => ask(id)).catch(() => {});

  return {
    send: (channel, value) => tell((id) => line.ask({ kind: 'send', id, channel, value })),
    run: async (script) => line.ask({ kind: 'run', id: (await attached).id, script }),
    end() {
      isEnded = true;
      stopListening();
      tell((id) => line.ask({ kind: 'end', id }));
    },
  };
}
