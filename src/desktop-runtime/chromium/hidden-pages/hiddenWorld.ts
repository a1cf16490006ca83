import { createEvents } from '../../../foundation/ports/listeners.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { decodeValue, encodeValue } from '../../../foundation/ports/valueCodec.ts';
import type { HiddenPageBridge } from '../../contract/hiddenPages.ts';
import type { ToBridge } from '../bridge/messages.ts';
import { createPagePorts } from '../bridge/pagePorts.ts';

/** Runs in a hidden page, before the script that it was opened for. */
declare const tambHost: (text: string) => void;

const told = createEvents<string, [Value, readonly MessagePort[]]>();
const ports = createPagePorts((frame) => tambHost(encodeValue(frame)));

function hear(message: ToBridge): void {
  if (message[0] === 'told') told.tell(message[1], message[2], ports.open(message[3]));
  else if (message[0] === 'frame') ports.receive(message[1]);
}

const bridge: HiddenPageBridge = { onTold: told.on };

let text = '';

Object.assign(globalThis, {
  bridge,
  tambBridge: {
    hear(piece: string, isLast: boolean) {
      text += piece;
      if (!isLast) return;
      const message = decodeValue(text);
      text = '';
      hear(message as unknown as ToBridge);
    },
  },
});
