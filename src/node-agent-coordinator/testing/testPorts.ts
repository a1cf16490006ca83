import type { Port } from '../../foundation/ports/port.ts';
import type { Value } from '../../foundation/ports/value.ts';
import { createPortSession, type PortSession } from '../../foundation/edge/portSession.ts';
import type { ControlMethod, CoordinatorReport } from '../../contracts/coordinator/control.ts';
import type { PageMethod } from '../../contracts/coordinator/methodTable.ts';
import type { PageEventFamily, PageEvents } from '../../contracts/coordinator/pageEvents.ts';
import { parseCoordinatorFrame } from '../../contracts/coordinator/portFrames.ts';
import type { SourceFailure } from '../../contracts/coordinator/sourceFailure.ts';
import { toWireFailure } from '../wireFailure.ts';
import { createSeen } from './seen.ts';
import type { TestHost } from './testHost.ts';

type SessionDeps = Parameters<typeof createPortSession<SourceFailure>>[0];

export function joinPort(
  port: Port,
  deps: Pick<SessionDeps, 'opens' | 'onEvent' | 'dispatchRequest'>,
): PortSession<SourceFailure> {
  const session = createPortSession({
    ...deps,
    port: { post: (frame) => port.post(frame as Value), close: port.close },
    parseFrame: parseCoordinatorFrame,
    failureOf: toWireFailure,
  });
  port.onValue(session.handleMessage);
  port.onClosed(session.handlePortClosed);
  port.start();
  return session;
}

/** The host's side of the control port. */
export const answerControl = (port: Port, { executors, reports }: TestHost) =>
  joinPort(port, {
    opens: false,
    onEvent: (kind, report) => reports.add({ kind, ...(report as object) } as CoordinatorReport),
    async dispatchRequest({ method, args, signal }) {
      const run = executors[method as ControlMethod] as (args: unknown, signal: AbortSignal) => unknown;
      return { status: 'ok', value: await run(args, signal) };
    },
  });

export type PageEvent = {
  [Family in PageEventFamily]: { family: Family; payload: PageEvents[Family] };
}[PageEventFamily];

/** Fails like a reply does, with the failure's members on the error. */
export type CallFailure = Error & SourceFailure;

export function openTestPage(port: Port) {
  const events = createSeen<PageEvent>();
  const session = joinPort(port, {
    opens: true,
    onEvent: (family, payload) => events.add({ family, payload } as PageEvent),
  });
  return {
    session,
    events,
    async call<Result = unknown>(
      method: PageMethod | (string & {}),
      args: unknown = null,
      options?: Parameters<typeof session.call>[2],
    ): Promise<Result> {
      const outcome = await session.call(method, args, options);
      if (outcome.status === 'ok') return outcome.value as Result;
      throw Object.assign(new Error(outcome.failure.message), outcome.failure);
    },
  };
}
export type TestPage = ReturnType<typeof openTestPage>;
