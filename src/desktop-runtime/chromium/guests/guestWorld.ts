import { createEvents } from '../../../foundation/ports/listeners.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { decodeValue, encodeValue } from '../../../foundation/ports/valueCodec.ts';
import type { GuestChannels } from '../../contract/guests.ts';
import type { ToBridge } from '../bridge/messages.ts';
import { openDoor } from '../bridge/worldDoor.ts';
import type { SeenInput } from '../pages/pageInputs.ts';
import type { FromGuest, GuestSetup } from './guestMessages.ts';

/** Runs in a world of its own in each document of a guest, before the script of its bridge. */
declare const guestSetup: GuestSetup;
declare const tambGuestHost: (text: string) => void;
declare const tambInput: (text: string) => void;

const door = openDoor(guestSetup.door, 'bridge');
const told = createEvents<string, [Value]>();
const calls = new Map<number, PromiseWithResolvers<Value>>();
let lastCall = 0;

const say = (message: FromGuest) => tambGuestHost(encodeValue(message));

function hear(message: ToBridge): void {
  if (message[0] === 'told') return told.tell(message[1], message[2]);
  if (message[0] !== 'answer' && message[0] !== 'refusal') return;
  const call = calls.get(message[1]);
  calls.delete(message[1]);
  if (message[0] === 'answer') call?.resolve(message[2]);
  else call?.reject(new Error(message[2]));
}

const bridge: GuestChannels = {
  args: guestSetup.args,
  note: (channel, value) => say(['note', channel, value]),
  async call(channel, value) {
    lastCall += 1;
    say(['call', lastCall, channel, value]);
    const call = Promise.withResolvers<Value>();
    calls.set(lastCall, call);
    return call.promise;
  },
  onTold: told.on,
  // The function that the other side lends at the start has the number 1.
  inPage: (name, args) => door.call(1, [name, args]),
};

Object.assign(globalThis, {
  bridge,
  tambGuest: { hear: (text: string) => hear(decodeValue(text) as unknown as ToBridge) },
});

for (const event of ['focus', 'blur']) addEventListener(event, () => say(['focus']));

// The wrapper's policy would put an error page in the guest's place, and the host would never hear of the address.
navigation.addEventListener('navigate', (event) => {
  const { url } = event.destination;
  if (!event.cancelable || url.startsWith('https:') || URL.parse(url)?.origin === location.origin) return;
  event.preventDefault();
  tambInput(JSON.stringify({ kind: 'link', url } satisfies SeenInput));
});
