import { copyValue } from '../../foundation/ports/crossingValue.ts';
import { createEvents, createListeners } from '../../foundation/ports/listeners.ts';
import { toMessagePort } from '../../foundation/ports/messagePort.ts';
import type { Value } from '../../foundation/ports/value.ts';
import type { HiddenPageBridge, HiddenPages } from '../contract/hiddenPages.ts';
import type { World } from './world.ts';

export interface HiddenPageHands {
  readonly script: string;
  bridge: HiddenPageBridge;
  crash(): void;
}

export function createHiddenPages(world: Pick<World, 'playHiddenPage'>): HiddenPages {
  return {
    open(script) {
      const told = createEvents<string, [Value, readonly MessagePort[]]>();
      const processGone = createListeners();
      const held = new Set<MessagePort>();
      let isGone = false;
      const end = () => {
        isGone = true;
        for (const port of held) port.close();
      };
      const crash = () => {
        if (isGone) return;
        processGone.tell();
        end();
      };
      const whenReady = Promise.resolve().then(() =>
        world.playHiddenPage({ script, bridge: { onTold: told.on }, crash }),
      );
      whenReady.catch(end);
      return {
        get isGone() {
          return isGone;
        },
        whenReady,
        tell(channel, value, ports = []) {
          const copy = copyValue(value);
          const pass = () => {
            if (isGone) return ports.forEach((port) => port.close());
            const given = ports.map(toMessagePort);
            for (const port of given) held.add(port);
            told.tell(channel, copy, given);
          };
          whenReady.then(pass, pass);
        },
        onProcessGone: processGone.add,
        close: end,
      };
    },
  };
}
