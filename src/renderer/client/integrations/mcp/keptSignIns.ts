import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { rpcArray } from '../../../../foundation/validate/rpcValidator.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import type { ModuleDeps, ModuleLifecycle } from '../../clientModule.ts';
import { createPersistedSlice } from '../../persistence/persistedSlice.ts';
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
  const slice = createPersistedSlice({
    registry,
    slice: 'connector-sign-ins',
    ofAnotherVersion: 'clear',
    parse(value) {
      const checked = signIns.check(isUnknownRecord(value) ? value.signIns : null, []);
      return checked.ok ? { signIns: checked.value } : null;
    },
  });
  let written = '[]';
  const write = () => {
    const kept = handoff.kept();
    const next = JSON.stringify(kept);
    if (next === written) return;
    written = next;
    if (kept.length > 0) slice.write({ signIns: kept });
    else slice.clear();
  };
  const stop = handoff.snapshot.subscribe(write);

  async function takeUp(signIn: KeptSignIn): Promise<void> {
    const account = session.accountScope();
    const { authorizationUrl } = signIn;
    const isPending = await desktop.isMcpAuthenticationPending({ authorizationUrl });
    if (!account.aborted) handoff.takeUp(signIn, { isPending });
  }
  return {
    async restore(slot) {
      const kept = (await slice.restore(slot))?.signIns ?? [];
      written = JSON.stringify(kept);
      // The window needn't wait for it.
      for (const signIn of kept) reportOutcome('kept-sign-in', takeUp(signIn));
    },
    reset() {
      slice.reset();
      written = '[]';
    },
    dispose() {
      stop();
      slice.dispose();
    },
  };
}
