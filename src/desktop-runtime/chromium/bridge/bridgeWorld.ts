import { createEvents } from '../../../foundation/ports/listeners.ts';
import { decodeValue, encodeValue } from '../../../foundation/ports/valueCodec.ts';
import type { BridgeChannels } from '../../contract/channels.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { createHostLine } from './hostLine.ts';
import { type BridgeSetup, KEY_HEADER, NOW_PATH, type ToBridge, type ToHost } from './messages.ts';
import { createPagePorts } from './pagePorts.ts';
import { openDoor } from './worldDoor.ts';

/** Runs in the bridge's own world, before the script of the bridge. */
declare const bridgeSetup: BridgeSetup;

const { args, door: doorName, key } = bridgeSetup;
const door = openDoor(doorName, 'bridge');
const line = createHostLine(hear, breakOff);
const ports = createPagePorts((frame) => line.say(['frame', frame]));
const told = createEvents<string, [Value, readonly MessagePort[]]>();
const calls = new Map<number, PromiseWithResolvers<Value>>();
const files = new Map<number, File>();
let lastCall = 0;

function ask(write: (id: number) => ToHost): Promise<Value> {
  lastCall += 1;
  const call = Promise.withResolvers<Value>();
  // A value that can't cross is refused here, before anybody waits for its answer.
  line.say(write(lastCall));
  calls.set(lastCall, call);
  return call.promise;
}

function hear(message: ToBridge): void {
  switch (message[0]) {
    case 'answer':
      calls.get(message[1])?.resolve(message[2]);
      calls.delete(message[1]);
      break;
    case 'refusal':
      calls.get(message[1])?.reject(new Error(message[2]));
      calls.delete(message[1]);
      break;
    case 'told':
      told.tell(message[1], message[2], ports.open(message[3]));
      break;
    case 'frame':
      ports.receive(message[1]);
      break;
    case 'socket':
      line.moveTo(message[1]);
  }
}

/** The page stands still until the host has answered. */
function askNow(channel: string, value: Value): Value {
  const request = new XMLHttpRequest();
  const question = [channel, encodeValue(value)].map(encodeURIComponent).join('?');
  request.open('GET', NOW_PATH + question, false);
  request.setRequestHeader(KEY_HEADER, key);
  request.send();
  if (request.status !== 200) throw new Error(request.responseText || `channel "${channel}" has no handler`);
  return decodeValue(request.responseText);
}

/** What was under way on the socket is lost. */
function breakOff(): void {
  ports.closeAll();
  for (const call of calls.values()) call.reject(new Error('the connection to the host was lost'));
  calls.clear();
}

const bridge: BridgeChannels = {
  args,
  call: async (channel, value) => ask((id) => ['call', id, channel, value]),
  callNow: (channel) => askNow(channel, null),
  note: (channel, value) => line.say(['note', channel, value]),
  onTold: told.on,
  async pathOf(file) {
    const id = lastCall + 1;
    files.set(id, file);
    const path = await ask(() => ['path', id, id]).finally(() => files.delete(id));
    return typeof path === 'string' ? path : null;
  },
  // The function that the page's side lends at the start has the number 1.
  expose: (name, api) => void door.call(1, [name, api]),
};

Object.assign(globalThis, {
  bridge,
  tambBridge: { hear: (text: string) => hear(decodeValue(text) as unknown as ToBridge), files, askNow },
});
