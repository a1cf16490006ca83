import type { EdgeDeclaration, EdgeMethods, PageTransport } from '../../../foundation/edge/declaration.ts';
import {
  createEdgeBridge,
  type EdgeMeasures,
  type EdgeSubscribe,
} from '../../../foundation/edge/edgeBridge.ts';
import { rpcUnknown } from '../../../foundation/validate/rpcValidator.ts';
// As types only: the declaration brings the checks of every method, which the host alone runs.
import type { ArgsOf, MainEdgeMethod, mainRpcEdge, ResultOf } from '../../../contracts/host/mainEdge.ts';
import type { HostEvents } from '../../../contracts/host/mainEdgeEvents.ts';
import { type BridgeCallOptions, wrapBridgeCall } from './bridgeFailures.ts';
import { isAccountIndependent } from '../../../contracts/host/accountIndependentMethods.ts';
import { forAccount } from './forAccount.ts';
import { addressedToService, type ArgsByKey } from './sessionAddress.ts';

/** A function for each method of the host. Refusals come as client failures. */
export type HostCalls = {
  readonly [Method in MainEdgeMethod]: unknown extends ArgsOf<Method>
    ? (args?: undefined, options?: BridgeCallOptions) => Promise<ResultOf<Method>>
    : (args: ArgsByKey<ArgsOf<Method>>, options?: BridgeCallOptions) => Promise<ResultOf<Method>>;
};

const edge: (typeof mainRpcEdge)['edge'] = 'main';
const anyArgs = { schema: rpcUnknown() };

/** `shownAccount` ends when the page leaves the account that it shows. Null: it shows nobody. */
export function createHostCalls(
  transport: PageTransport,
  shownAccount: () => AbortSignal | null = () => null,
  measures?: EdgeMeasures,
): HostCalls {
  const callOf = (method: string) => {
    const methods = { [method]: anyArgs };
    const bridge = createEdgeBridge({ edge, methods, hasEvents: false }, transport, { measures });
    const run = bridge[method] as (args: unknown) => Promise<unknown>;
    return (args: unknown = {}, options: BridgeCallOptions = {}) => {
      const call = () => wrapBridgeCall(method, options, () => run(addressedToService(args)));
      const account = isAccountIndependent(method) ? null : shownAccount();
      return account ? forAccount(account, call) : call();
    };
  };
  const known: Record<string, unknown> = {};
  return new Proxy(known, {
    get(_, name) {
      // `await` asks the object for `then`, to see whether it is a promise.
      if (typeof name !== 'string' || name === 'then') return undefined;
      known[name] ??= callOf(name);
      return known[name];
    },
  }) as HostCalls;
}

export function createHostSubscription(transport: PageTransport): EdgeSubscribe<HostEvents>['subscribe'] {
  const events: EdgeDeclaration<EdgeMethods, HostEvents> = { edge, methods: {}, hasEvents: true };
  return createEdgeBridge(events, transport).subscribe;
}
