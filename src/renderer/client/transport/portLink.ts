import { COORDINATOR_LEGS_DEMAND } from '../../../contracts/coordinator/methodTable.ts';
import {
  createPortSession,
  PortSessionEndedError,
  type SessionFrame,
} from '../../../foundation/edge/portSession.ts';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { parseCoordinatorFrame } from '../../../contracts/coordinator/portFrames.ts';
import { SOURCE_FAILURE_CODES, type SourceFailure } from '../../../contracts/coordinator/sourceFailure.ts';
import { failureCodes } from './failureCodes.ts';
import { cancellationFailure, clientRefusal } from './failures.ts';
import type { EventListener, SourceLine, TranscriptSource, TranscriptSourceListener } from './source.ts';
import { raiseSourceFailure } from './sourceFailures.ts';

/** The page's end of one port to the coordinator. */
export interface PortLink {
  readonly accountSlot: string | null;
  line: SourceLine;
  handleMessage(data: unknown): void;
  handlePortClosed(): void;
  dispose(): void;
}

export interface PortLinkDeps {
  accountSlot: string | null;
  post(frame: SessionFrame<SourceFailure>): void;
  close(): void;
}

export function createPortLink({ accountSlot, post, close }: PortLinkDeps): PortLink {
  const events = createListeners<Parameters<EventListener>>();
  const transcriptSources = createListeners<Parameters<TranscriptSourceListener>>();
  let transcriptSource: TranscriptSource = 'gateway';

  const noteTranscriptSource = (payload: unknown) => {
    const source = isUnknownRecord(payload) && payload.source === 'server' ? 'server' : 'gateway';
    if (source === transcriptSource) return;
    transcriptSource = source;
    transcriptSources.tell(source);
  };
  const session = createPortSession<SourceFailure>({
    port: { post, close },
    opens: true,
    parseFrame: parseCoordinatorFrame,
    failureOf: toSourceFailure,
    onEvent(family, payload) {
      if (family === 'transcript-source') noteTranscriptSource(payload);
      events.tell(family, payload);
    },
  });

  return {
    accountSlot,
    line: {
      async call(
        method,
        args,
        { signal, demand = COORDINATOR_LEGS_DEMAND[method], expectedAccountSlot } = {},
      ) {
        if (expectedAccountSlot !== undefined && expectedAccountSlot !== accountSlot)
          throw clientRefusal(failureCodes.accountChanged, 'Another account is signed in now.');
        const outcome = await session.call(method, args, {
          ...(signal && { signal }),
          ...(demand && { demand }),
        });
        if (outcome.status === 'ok') return outcome.value;
        if (signal?.aborted) throw cancellationFailure();
        return raiseSourceFailure(method, outcome.failure);
      },
      subscribe: (fn) => ({ dispose: events.add(fn) }),
      // A port is there or it isn't, and the swappable source tells which.
      subscribeTransportState: () => ({ dispose() {} }),
      subscribeTranscriptSource(fn) {
        fn(transcriptSource);
        return { dispose: transcriptSources.add(fn) };
      },
    },
    handleMessage: session.handleMessage,
    handlePortClosed: session.handlePortClosed,
    dispose: session.dispose,
  };
}

const toSourceFailure = (error: unknown): SourceFailure => ({
  code: SOURCE_FAILURE_CODES.internal,
  message: errorMessage(error),
  // A call that was on its way wasn't refused.
  ...(error instanceof PortSessionEndedError && { transportKind: 'network' }),
});
