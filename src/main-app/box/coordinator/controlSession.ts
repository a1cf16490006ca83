import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import type { Port } from '../../../foundation/ports/port.ts';
import type { IncomingRequest, PortSession } from '../../../foundation/edge/portSession.ts';
import { isKeyOf } from '../../../foundation/validate/records.ts';
import type { RpcCheckResult } from '../../../foundation/validate/rpcValidator.ts';
import {
  type ControlExecutors,
  type ControlMethod,
  controlRequestSchemas,
  CoordinatorControlSchemas,
  type CoordinatorReport,
} from '../../../contracts/coordinator/control.ts';
import type { ReplyOutcome } from '../../../contracts/coordinator/portFrames.ts';
import { SOURCE_FAILURE_CODES, type SourceFailure } from '../../../contracts/coordinator/sourceFailure.ts';
import { openHostSession } from './hostSession.ts';

export interface ControlSessionDeps {
  executors: ControlExecutors;
  onReport(report: CoordinatorReport): void;
  onProblem(problem: string): void;
}

/** Answers what the coordinator asks of the host, and hears its reports. */
export const openControlSession = (port: Port, deps: ControlSessionDeps): PortSession<SourceFailure> =>
  openHostSession(port, {
    name: 'control',
    opens: false,
    onProblem: deps.onProblem,
    dispatchRequest: (request) => answer(deps.executors, request),
    onEvent(kind, payload) {
      const checked = isKeyOf(CoordinatorControlSchemas, kind)
        ? CoordinatorControlSchemas[kind].check(payload, [])
        : undefined;
      if (checked?.ok) deps.onReport({ kind, ...checked.value } as CoordinatorReport);
      else deps.onProblem(`coordinator report dropped: ${kind} ${textOf(checked)}`);
    },
  });

async function answer(
  executors: ControlExecutors,
  { method, args, signal }: IncomingRequest,
): Promise<ReplyOutcome> {
  if (!isKeyOf(controlRequestSchemas, method)) {
    reportDesktopEdgeFailureClass('host', 'unserved-call', method);
    return failed(SOURCE_FAILURE_CODES.missingMethod, `the host has no ${method}`);
  }
  const checked = controlRequestSchemas[method].check(args, []);
  if (!checked.ok) return failed(SOURCE_FAILURE_CODES.invalidArguments, `${method} ${textOf(checked)}`);
  const run = executors[method] as (
    args: unknown,
    signal: AbortSignal,
  ) => ReturnType<ControlExecutors[ControlMethod]>;
  return { status: 'ok', value: (await run(checked.value, signal)) ?? null };
}

const failed = (code: string, message: string): ReplyOutcome => ({
  status: 'failed',
  failure: { code, message },
});

const textOf = (refusal: RpcCheckResult<unknown> | undefined): string =>
  refusal && !refusal.ok
    ? `${refusal.path.join('.')} must be ${refusal.expected}, got ${refusal.received}`
    : 'is unknown';
