import type { Ports } from '../../../desktop-runtime/contract/ports.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createRetryPolicy, type RetryWait } from '../../../foundation/timing/retry.ts';
import type { PresentAccount } from '../../accounts/accountTracker.ts';
import type { CoordinatorHost } from './launch.ts';
import type { PortSink, RendererPortSource } from './rendererPortBroker.ts';

/** Keeps one coordinator running for the account that is signed in, and gives each page its port. */
export interface CoordinatorRuntime extends RendererPortSource {
  /** Each account gets a process of its own, so nothing of one can reach the other. */
  serve(account: PresentAccount | null): void;
  /** Settles once no coordinator runs any more. */
  whenEnded(): Promise<unknown>;
  /** The same, and none is started afterwards. */
  stop(): Promise<unknown>;
}

export interface CoordinatorRuntimeDeps {
  ports: Pick<Ports, 'pair'>;
  launch(account: PresentAccount): CoordinatorHost;
  onLaunched(host: CoordinatorHost): void;
  onRetired(): void;
  /** Called when the coordinator ended without having been asked to. */
  onExited(exit: { code: number; uptimeMs: number; relaunchSeq: number }): void;
  onRelaunched(relaunch: { delayMs: number; relaunchSeq: number }): void;
  clock: Clock;
}

type State =
  | { kind: 'idle' }
  | { kind: 'running'; account: PresentAccount; host: CoordinatorHost; startedAt: number }
  | { kind: 'relaunching'; account: PresentAccount; wait: RetryWait }
  | { kind: 'stopped' };

/** A coordinator that has run this long begins its count of failures anew. */
const STABLE_AFTER_MS = 60_000;

export function createCoordinatorRuntime(deps: CoordinatorRuntimeDeps): CoordinatorRuntime {
  const { clock } = deps;
  const relaunchPolicy = createRetryPolicy({
    name: 'coordinator-relaunch',
    mode: 'until-signal',
    initialDelayMs: 250,
    maxDelayMs: 30_000,
    clock,
  });
  let state: State = { kind: 'idle' };
  let relaunchSeq = 0;
  let failures = 0;
  const leaving = new Set<Promise<unknown>>();
  /** Requests for ports outlive each coordinator, so that the next one serves the same pages. */
  const requests = new Map<AppWindow | 'main', PortSink>();

  const connect = (sink: PortSink) => {
    if (state.kind !== 'running') return;
    const [ours, theirs] = deps.ports.pair();
    state.host.attachRendererPort(theirs);
    try {
      sink(ours, state.account.slot);
    } catch {
      // The sink has reported the failure. Nobody will ever hold the port.
      ours.close();
    }
  };

  const launch = (account: PresentAccount) => {
    const host = deps.launch(account);
    state = { kind: 'running', account, host, startedAt: clock.monotonicNow() };
    const gone = host.processExited.then(({ code }) => {
      leaving.delete(gone);
      if (state.kind === 'running' && state.host === host) relaunchAfter(state, code);
    });
    leaving.add(gone);
    deps.onLaunched(host);
    for (const sink of [...requests.values()]) connect(sink);
  };

  const relaunchAfter = ({ account, startedAt }: State & { kind: 'running' }, code: number) => {
    const uptimeMs = clock.monotonicNow() - startedAt;
    failures = uptimeMs >= STABLE_AFTER_MS ? 1 : failures + 1;
    deps.onExited({ code, uptimeMs, relaunchSeq });
    deps.onRetired();
    const wait = relaunchPolicy.schedule(failures);
    state = { kind: 'relaunching', account, wait };
    wait.elapsed.then(
      () => {
        // Somebody else may have signed in just now.
        if (state.kind !== 'relaunching' || state.wait !== wait) return;
        relaunchSeq += 1;
        deps.onRelaunched({ delayMs: wait.delayMs, relaunchSeq });
        launch(account);
      },
      () => {},
    );
  };

  const retire = () => {
    if (state.kind === 'relaunching') state.wait.dispose();
    if (state.kind !== 'running') return;
    state.host.dispose();
    deps.onRetired();
  };

  const whenEnded = () => Promise.all(leaving);

  return {
    whenEnded,
    serve(account) {
      if (state.kind === 'stopped') return;
      const served = state.kind === 'idle' ? undefined : state.account.slot;
      if (served === account?.slot) return;
      retire();
      state = { kind: 'idle' };
      failures = 0;
      if (account) launch(account);
    },
    stop() {
      retire();
      state = { kind: 'stopped' };
      return whenEnded();
    },
    requestRendererPort(sink, window) {
      requests.set(window ?? 'main', sink);
      connect(sink);
    },
    revokeRendererPortRequest: (window) => void requests.delete(window),
  };
}
