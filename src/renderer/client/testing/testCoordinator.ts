import { createPortSession, type PortSession } from '../../../foundation/edge/portSession.ts';
import { declarationOf } from '../../../contracts/coordinator/methodTable.ts';
import type { PageEventFamily, PageEvents } from '../../../contracts/coordinator/pageEvents.ts';
import { parseCoordinatorFrame } from '../../../contracts/coordinator/portFrames.ts';
import type { SourceFailure } from '../../../contracts/coordinator/sourceFailure.ts';

type Reply = SourceFailure | 'lost' | null;

/** An account's coordinator with one Bot, over real ports. It takes each prompt once, by its nonce. */
export function createTestCoordinator(account: string) {
  const agentId = `bot-of-${account}`;
  const sessions = new Set<PortSession<SourceFailure>>();
  /** What is told while a page's hello is on its way. The page would miss it. */
  const early = new Map<PortSession<SourceFailure>, (() => void)[]>();
  const ports = new Set<MessagePort>();
  const entries: Record<string, unknown>[] = [];
  const calls: string[] = [];
  let sequence = 1;
  /** What becomes of the next prompts, instead of an answer. */
  const nextReplies: Reply[] = [];
  let isHolding = false;
  const held: (() => void)[] = [];

  const tell = <Family extends PageEventFamily>(family: Family, payload: PageEvents[Family]) => {
    for (const session of sessions) {
      const post = () => session.postEvent(family, payload);
      const waiting = early.get(session);
      if (waiting) waiting.push(post);
      else post();
    }
  };
  const stamp = () => ({ replicaKey: `transcript:${agentId}`, epoch: `t-${account}`, sequence });
  const say = (entry: Record<string, unknown>) => {
    entries.push({ ...entry, seq: entries.length + 1, timestampMs: Date.now() });
    sequence++;
    const event = { type: 'appended', agentId, entry: entries.at(-1), ordered: stamp() };
    for (const session of sessions) session.postEvent('transcript', event);
  };
  const echoOf = (nonce: unknown) => entries.find(({ clientNonce }) => clientNonce === nonce);
  const answers: Record<string, (args: Record<string, unknown>) => unknown> = {
    listAgents: () => [{ id: agentId, name: account, isActive: true, snapshotEpoch: `r-${account}` }],
    openAgentTail: () => ({ entries: [...entries], ordered: stamp() }),
    getAgentTranscriptTail: () => ({ entries: [...entries], ordered: stamp() }),
    sendPrompt({ clientNonce, prompt }) {
      if (!echoOf(clientNonce))
        say({ id: `e${entries.length}`, kind: 'message', role: 'user', content: prompt, clientNonce });
      return { accepted: true };
    },
    promptAcceptanceStatus({ clientNonce }) {
      const echo = echoOf(clientNonce);
      if (!echo) return { outcome: 'not-found' };
      return { outcome: 'found', record: { status: 'accepted', echoEntryId: echo.id } };
    },
  };

  return {
    agentId,
    calls,
    nextReplies,
    answers,
    say,
    tell,
    goLive: () => tell('gateway-stream', { isLive: true }),
    prompts: () => entries.filter(({ role }) => role === 'user').map(({ content }) => content),
    /** Makes calls wait until the returned function is called. */
    hold() {
      isHolding = true;
      return () => {
        isHolding = false;
        for (const go of held.splice(0)) go();
      };
    },
    attach(): MessagePort {
      const { port1: far, port2: near } = new MessageChannel();
      const session = createPortSession<SourceFailure>({
        port: { post: (frame) => near.postMessage(frame), close: () => near.close() },
        opens: false,
        parseFrame: parseCoordinatorFrame,
        onServing(served) {
          const told = early.get(served) ?? [];
          early.delete(served);
          for (const post of told) post();
        },
        failureOf: (error) => ({ code: 'internal', message: String(error) }),
        async dispatchRequest({ method, args }) {
          calls.push(method);
          if (isHolding) await new Promise<void>((resolve) => held.push(resolve));
          const reply = method === 'sendPrompt' ? nextReplies.shift() : null;
          if (reply && reply !== 'lost') return { status: 'failed', failure: reply };
          // Checks the arguments as the real one does, which also drops members that the contract doesn't name.
          const checked = declarationOf(method)?.args?.check(args, []);
          if (checked?.ok === false)
            return { status: 'failed', failure: { code: 'invalid-arguments', message: checked.expected } };
          const value = (await answers[method]?.(checked?.value as Record<string, unknown>)) ?? null;
          if (reply === 'lost') return { status: 'failed', failure: { code: 'internal', message: 'lost' } };
          return { status: 'ok', value };
        },
      });
      near.addEventListener('message', ({ data }) => session.handleMessage(data));
      near.addEventListener('close', session.handlePortClosed);
      near.start();
      sessions.add(session);
      early.set(session, []);
      ports.add(near);
      return far;
    },
    /** The process is gone, and whatever it was about to say. */
    die() {
      for (const port of ports) port.close();
      sessions.clear();
    },
  };
}

export type TestCoordinator = ReturnType<typeof createTestCoordinator>;
