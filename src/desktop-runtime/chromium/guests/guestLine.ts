import { randomBytes } from 'node:crypto';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { decodeValue, encodeValue } from '../../../foundation/ports/valueCodec.ts';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import type { Guest, GuestOptions } from '../../contract/guests.ts';
import type { ToBridge } from '../bridge/messages.ts';
import { BRIDGE_WORLD } from '../bridge/worldName.ts';
import type { Session } from '../browser/devtools.ts';
import type { PageHandle } from '../pages/pageHandle.ts';
import { type FromGuest, GUEST_BINDING, type GuestSetup } from './guestMessages.ts';
import guestPageWorld from './guestPageWorld.ts?script';
import guestWorld from './guestWorld.ts?script';

/** The host's end of the bridge into one guest. */
export interface GuestLine extends Pick<Guest, 'tell' | 'onNote' | 'serve'> {
  /** While the guest is held before its first script. */
  attach(session: Session): void;
}

export function createGuestLine(
  handle: PageHandle,
  options: GuestOptions,
  onFocusMoved: () => void,
): GuestLine {
  const { bridge: world } = handle.scripts;
  const notes = createListeners<[string, Value]>();
  const handlers = new Map<string, (value: Value) => Promise<Value>>();
  const setup: GuestSetup = { door: randomBytes(12).toString('hex'), args: options.args ?? [] };

  const say = (executionContextId: number, message: ToBridge) =>
    handle.target?.session.tell('Runtime.callFunctionOn', {
      functionDeclaration: '(text) => tambGuest.hear(text)',
      executionContextId,
      arguments: [{ value: encodeValue(message) }],
    });
  const answer = async (context: number, id: number, channel: string, value: Value) => {
    try {
      const handler = handlers.get(channel);
      if (!handler) throw new Error(`channel "${channel}" has no handler`);
      say(context, ['answer', id, await handler(value)]);
    } catch (error) {
      say(context, ['refusal', id, errorMessage(error)]);
    }
  };
  /** The world is ours, but its process is a stranger's. */
  const hear = (context: number, text: string) =>
    attemptSync(() => {
      const message = decodeValue(text) as unknown as FromGuest;
      if (message[0] === 'note') notes.tell(String(message[1]), message[2]);
      else if (message[0] === 'call') void answer(context, Number(message[1]), message[2], message[3]);
      else onFocusMoved();
    });

  return {
    attach(session) {
      const { own = '', inPage = '' } = options.bridge ?? {};
      const offering = `const offered = {}, offer = (operations) => Object.assign(offered, operations);`;
      // The guest's own world goes first, since the bridge's script calls into it.
      if (inPage)
        session.tell('Page.addScriptToEvaluateOnNewDocument', {
          source: inGuestDocument(setup, [offering, inPage, guestPageWorld]),
          runImmediately: true,
        });
      session.tell('Runtime.addBinding', { name: GUEST_BINDING, executionContextName: BRIDGE_WORLD });
      session.tell('Page.addScriptToEvaluateOnNewDocument', {
        source: inGuestDocument(setup, [guestWorld, own]),
        worldName: BRIDGE_WORLD,
        runImmediately: true,
      });
      session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
        if (name === GUEST_BINDING && executionContextId === world.value) hear(executionContextId, payload);
      });
    },
    tell(channel, value) {
      world.whenFilled().then(
        (context) => say(context, ['told', channel, value, []]),
        // A guest that is gone gets nothing.
        () => {},
      );
    },
    onNote: notes.add,
    serve: (channel, fn) => void handlers.set(channel, fn),
  };
}

/** Frames in the guest get the same scripts, and must find nothing there. Its own parent is the wrapper. */
const inGuestDocument = (setup: GuestSetup, scripts: string[]) =>
  `if (parent.parent === top && location.protocol.startsWith('http')) ((guestSetup) => {\n${scripts.join('\n;')}\n})(${JSON.stringify(setup)});`;
