import type { Port } from '../../../foundation/ports/port.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import type { LoopbackServer } from '../loopback/loopbackServer.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';
import type { PageHandle } from '../pages/pageHandle.ts';
import type { PortRouter } from '../ports/portRouter.ts';
import { writeBridgeScripts } from './bridgeScripts.ts';
import { createDocumentLine, type DocumentLine } from './documentLine.ts';
import type { ToBridge, ToHost } from './messages.ts';
import { BRIDGE_WORLD, HOST_BINDING } from './worldName.ts';

/** The host's end of the bridge into one page. */
export interface PageBridge {
  /** Known to the bridge's world alone. */
  readonly key: string;
  attach(target: LiveTarget): void;
  /** Waits for a document that is being loaded. */
  tell(channel: string, value: Value, ports: readonly Port[]): void;
  pathOf(file: number): Promise<string | null>;
  leave(): void;
}

export interface PageBridgeParts {
  handle: PageHandle;
  router: PortRouter;
  loopback(): LoopbackServer;
  /** The answer goes to the document that asked, if it is still there. */
  hear(message: ToHost, answer: (message: ToBridge) => void): void;
}

export function createPageBridge({ handle, router, loopback, hear }: PageBridgeParts): PageBridge {
  const scripts = writeBridgeScripts(handle.options);
  const { bridge: world } = handle.scripts;
  let present: { contextId: number | null; line: DocumentLine } | null = null;
  let endedDocuments = 0;

  /** Contexts are counted anew in each process, so the next document may have the number of this one. */
  const endDocument = () => {
    endedDocuments += 1;
    if (present) present.contextId = null;
  };
  const openLine = (contextId: number): DocumentLine => {
    present?.line.leave();
    const endedBefore = endedDocuments;
    const line: DocumentLine = createDocumentLine({
      router,
      loopback: loopback(),
      async callScript(text) {
        // The next document would take a late answer for one to a call of its own.
        if (endedDocuments !== endedBefore) return;
        await handle.target?.session.send('Runtime.callFunctionOn', {
          functionDeclaration: '(text) => tambBridge.hear(text)',
          executionContextId: contextId,
          arguments: [{ value: text }],
        });
      },
      hear: (message) => hear(message, line.say),
      onBroken() {
        if (present?.line === line) present = null;
      },
    });
    present = { contextId, line };
    return line;
  };
  const lineOf = (contextId: number) =>
    present?.contextId === contextId ? present.line : openLine(contextId);

  return {
    key: scripts.key,
    attach({ session }) {
      endDocument();
      session.on('Runtime.executionContextsCleared', endDocument);
      // The page's own world goes first, since the bridge's script calls into it.
      session.tell('Page.addScriptToEvaluateOnNewDocument', { source: scripts.page });
      session.tell('Runtime.addBinding', { name: HOST_BINDING, executionContextName: BRIDGE_WORLD });
      session.tell('Page.addScriptToEvaluateOnNewDocument', {
        source: scripts.bridge,
        worldName: BRIDGE_WORLD,
      });
      session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
        // Frames in the page have such a world too, but no bridge in it.
        if (name === HOST_BINDING && executionContextId === world.value)
          lineOf(executionContextId).receive(payload);
      });
    },
    tell(channel, value, ports) {
      if (world.value !== null) return lineOf(world.value).tell(channel, value, ports);
      world.whenFilled().then(
        (contextId) => lineOf(contextId).tell(channel, value, ports),
        () => ports.forEach((port) => port.close()),
      );
    },
    async pathOf(file) {
      const [session, contextId] = [handle.target?.session, world.value];
      if (!session || contextId === null) return null;
      const expression = `tambBridge.files.get(${Number(file)})`;
      const { result } = await session.send('Runtime.evaluate', { expression, contextId });
      if (!result.objectId) return null;
      const { path } = await session.send('DOM.getFileInfo', { objectId: result.objectId });
      session.tell('Runtime.releaseObject', { objectId: result.objectId });
      return path || null;
    },
    leave: () => present?.line.leave(),
  };
}
