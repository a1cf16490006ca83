import type { Value } from '../../foundation/ports/value.ts';
import { type EdgeHandlers, serveEdge, type ServedEdge } from '../../foundation/edge/serveEdge.ts';
import { hostInvokeTransport } from './hostInvokeTransport.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import { isAccountIndependent } from '../../contracts/host/accountIndependentMethods.ts';
import { mainRpcEdge } from '../../contracts/host/mainEdge.ts';
import type { HostEvents } from '../../contracts/host/mainEdgeEvents.ts';
import { withoutShownAccount } from '../../contracts/host/shownAccount.ts';
import type { MainTasks } from '../mainTasks.ts';
import type { OverlapMeter } from '../telemetry/overlapMeter.ts';
import { callerFactsFrom, type EdgeSenderFacts } from './callerFacts.ts';
import { createMainEdgeHandlers, type ServingArea } from './createMainEdgeHandlers.ts';
import { createShownAccountCheck } from './shownAccount.ts';

export interface MainEdgeServing {
  core: Pick<HostCore, 'pages'> & { runtime: Pick<HostCore['runtime'], 'channels'> };
  areas: readonly ServingArea[];
  mainTasks: MainTasks;
  getAuthStatus(): Promise<AuthStatus>;
  /** Runs the part of a call that comes before its first `await`. */
  runMeasured?: OverlapMeter['run'];
}

/** From now on, the pages' calls are answered. */
export function serveMainRpcEdge(serving: MainEdgeServing): ServedEdge<HostEvents> {
  const { core, areas, mainTasks, runMeasured = (_, run) => run() } = serving;
  const forShownAccount = createShownAccountCheck(serving.getAuthStatus);
  const handlers = Object.fromEntries(
    Object.entries(createMainEdgeHandlers(areas)).map(([method, handle]) => [
      method,
      {
        trust: 'appWindow',
        run(args: unknown, caller: EdgeSenderFacts) {
          const run = () =>
            mainTasks.run(() =>
              runMeasured(method, () =>
                (handle as (args: unknown, caller: EdgeSenderFacts) => unknown)(args, caller),
              ),
            );
          return isAccountIndependent(method) ? run() : forShownAccount(caller, run);
        },
      },
    ]),
  );
  const transport = hostInvokeTransport(
    core.runtime.channels,
    callerFactsFrom(core.pages),
    (channel, payload) => core.pages.broadcast(channel, payload as Value),
  );
  return serveEdge(mainRpcEdge, {
    transport: {
      ...transport,
      handle: (channel, run) =>
        transport.handle(channel, (caller, payload) => run(caller, withoutShownAccount(payload))),
    },
    trust: {
      appWindow: {
        kind: 'require',
        test: ({ trustedContents }: EdgeSenderFacts) => trustedContents !== null,
        denial: 'This page may not call the app.',
      },
    },
    handlers: handlers as unknown as EdgeHandlers<typeof mainRpcEdge.methods, EdgeSenderFacts, 'appWindow'>,
  });
}
