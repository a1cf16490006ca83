import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { rpcArray } from '../../../../foundation/validate/rpcValidator.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import type { ModuleDeps, ModuleLifecycle } from '../../clientModule.ts';
import { createSharedValue } from '../../persistence/sharedValue.ts';
import { type ConnectorOAuthHandoff, type KeptSignIn, keptSignIn } from './signInHandoff.ts';

const signIns = rpcArray(keptSignIn);

/**
 * Keeps sign-ins, which go on in the browser for minutes, so that all pages show them, including those that open
 * meanwhile. A restart ends them, and the user is told so afterwards.
 */
export function keepSignIns(
  handoff: ConnectorOAuthHandoff,
  { registry, desktop, session }: Pick<ModuleDeps, 'registry' | 'desktop' | 'session'>,
): ModuleLifecycle & Required<Pick<ModuleLifecycle, 'restore'>> {
  const shared = createSharedValue<readonly KeptSignIn[]>({
    registry,
    slice: 'connector-sign-ins',
    initial: [],
    parse(stored) {
      const checked = signIns.check(isUnknownRecord(stored) ? stored.signIns : null, []);
      return checked.ok ? checked.value : undefined;
    },
    toStored: (kept) => (kept.length > 0 ? { signIns: kept } : null),
  });
  /** Those that this window follows. Another one may have begun others. */
  let own: readonly KeptSignIn[] = [];
  const write = () => {
    const [before, now] = [own, handoff.kept()];
    if (structuralEquals(before, now)) return;
    own = now;
    const keys = new Set([...before, ...now].map(({ key }) => key));
    shared.change((all) => [...all.filter(({ key }) => !keys.has(key)), ...now]);
  };
  const stop = handoff.snapshot.subscribe(write);

  const taken = new Set<string>();
  async function takeUp(signIn: KeptSignIn, isFirstLook: boolean): Promise<void> {
    const account = session.accountScope();
    const { authorizationUrl } = signIn;
    const isPending = await desktop.isMcpAuthenticationPending({ authorizationUrl });
    // One that another window has just begun and that is over already wasn't interrupted.
    if (account.aborted || (!isPending && !isFirstLook)) return;
    own = [...own, signIn];
    handoff.takeUp(signIn, { isPending });
  }
  const takeUpNew = (isFirstLook: boolean) => {
    for (const signIn of shared.snapshots.get()) {
      const { authorizationUrl } = signIn;
      if (taken.has(authorizationUrl) || own.some((one) => one.authorizationUrl === authorizationUrl))
        continue;
      taken.add(authorizationUrl);
      // The window needn't wait for it.
      reportOutcome('kept-sign-in', takeUp(signIn, isFirstLook));
    }
  };
  let stopFollowing: (() => void) | null = null;
  const unfollow = () => {
    stopFollowing?.();
    stopFollowing = null;
    taken.clear();
  };
  return {
    async restore(slot) {
      unfollow();
      await shared.restore(slot);
      takeUpNew(true);
      stopFollowing = shared.snapshots.subscribe(() => takeUpNew(false));
    },
    reset() {
      unfollow();
      shared.reset();
      own = [];
    },
    dispose() {
      unfollow();
      stop();
      shared.dispose();
    },
  };
}
