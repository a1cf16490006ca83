import type { Page } from '../../contract/pages.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { BRIDGE_WORLD } from '../bridge/worldName.ts';
import type { RemoteValue } from '../browser/protocol.ts';
import type { LiveTarget } from './liveTarget.ts';
import { createSlot, type Slot } from './slot.ts';

/** Scripts that the host runs in the top document. */
export interface Scripts extends Pick<Page, 'run' | 'addStyle'> {
  /** The bridge's world in the present document. */
  readonly bridge: Slot<number>;
  attach(target: LiveTarget): void;
  forget(): void;
  end(reason: Error): void;
}

export function createScripts(target: Slot<LiveTarget>): Scripts {
  const worlds = { page: createSlot<number>(), bridge: createSlot<number>() };
  const forget = () => {
    worlds.page.empty();
    worlds.bridge.empty();
  };

  const run: Page['run'] = async <T extends Value>(script: string, where: 'bridge' | 'page') => {
    const contextId = await worlds[where].whenFilled();
    const { session } = await target.whenFilled();
    const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
      expression: script,
      contextId,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(messageOf(exceptionDetails.exception) ?? exceptionDetails.text);
    return result.value as T;
  };

  return {
    run,
    async addStyle(css) {
      await run(
        `document.head.appendChild(document.createElement('style')).append(${JSON.stringify(css)})`,
        'bridge',
      );
    },
    bridge: worlds.bridge,
    attach({ session, id }) {
      session.on('Runtime.executionContextCreated', ({ context }) => {
        if (context.auxData.frameId !== id) return;
        if (context.name === BRIDGE_WORLD) worlds.bridge.fill(context.id);
        else if (context.auxData.isDefault) worlds.page.fill(context.id);
      });
      session.on('Runtime.executionContextDestroyed', ({ executionContextId }) => {
        for (const world of Object.values(worlds)) if (world.value === executionContextId) world.empty();
      });
      session.on('Runtime.executionContextsCleared', forget);
    },
    forget,
    end(reason) {
      for (const world of Object.values(worlds)) world.shut(reason);
    },
  };
}

const messageOf = (thrown: RemoteValue | undefined) => thrown?.description?.split('\n')[0];
