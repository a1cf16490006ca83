import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { rpcArray } from '../../../../foundation/validate/rpcValidator.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import type { ModuleDeps, ModuleLifecycle } from '../../clientModule.ts';
import { createSharedValue } from '../../persistence/sharedValue.ts';
import { type ConnectorOAuthHandoff, type KeptSignIn, keptSignIn } from './signInHandoff.ts';

const signIns = rpcArray(keptSignIn);

/**
 * Sign-ins go on in the browser for minutes. A page that opens meanwhile shows them too, and after a restart, which
 * has ended them, people learn that.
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

  async function takeUp(signIn: KeptSignIn): Promise<void> {
    const account = session.accountScope();
    const { authorizationUrl } = signIn;
    const isPending = await desktop.isMcpAuthenticationPending({ authorizationUrl });
    if (account.aborted) return;
    own = [...own, signIn];
    handoff.takeUp(signIn, { isPending });
  }
  return {
    async restore(slot) {
      await shared.restore(slot);
      // The window needn't wait for it.
      for (const signIn of shared.snapshots.get()) reportOutcome('kept-sign-in', takeUp(signIn));
    },
    reset() {
      shared.reset();
      own = [];
    },
    dispose() {
      stop();
      shared.dispose();
    },
  };
}
