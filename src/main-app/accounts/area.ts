import type { HostCore } from '../../main-core/hostCore.ts';
import type { HostArea } from '../hostArea.ts';
import { type AccessHandlerDeps, accessHandlers } from './accessHandlers.ts';
import { createAccessReader } from './accessReader.ts';
import { createAccountApi } from './accountApi.ts';
import { openCommerceEdge } from './commerceEdge.ts';
import { experimentHandlers } from './experimentHandlers.ts';
import { machineHandlers } from './machineHandlers.ts';
import { privacyHandlers } from './privacyHandlers.ts';
import { referralHandlers } from './referralHandlers.ts';
import { createSignedInAccount } from './signedInAccount.ts';
import { signInHandlers } from './signInHandlers.ts';
import type { Accounts } from './startAccounts.ts';
import { type TeamHandlerDeps, teamHandlers } from './teamHandlers.ts';
import { usageHandlers } from './usageHandlers.ts';

export interface AccountsAreaOptions {
  core: Pick<HostCore, 'clock' | 'secrets' | 'settings' | 'texts'> & {
    environment: Pick<HostCore['environment'], 'packaged' | 'childProcessEnvironment'>;
    runtime: Pick<HostCore['runtime'], 'schemes'> & {
      system: Pick<HostCore['runtime']['system'], 'clipboard'>;
    };
  };
  accounts: Accounts;
  /** Called with what the account may do, since its box depends on that too. */
  noteAccess: AccessHandlerDeps['noteAccess'];
  photoOf: TeamHandlerDeps['photoOf'];
}

/** Answers the pages' calls about accounts, with what `startAccounts` has made. */
export function createAccountsArea({ core, accounts, noteAccess, photoOf }: AccountsAreaOptions): HostArea {
  const { clock, environment, secrets, settings } = core;
  const texts = core.texts.forPages;
  const { access, admission, auth, experiments, machines, runtime, switchAccount, teams } = accounts;
  const { clipboard } = core.runtime.system;
  const account = createSignedInAccount({ getStatus: admission.getStatus, access, texts });
  const api = createAccountApi({
    account,
    access,
    runtime,
    registration: machines,
    teamSelection: teams,
    secrets,
    texts,
  });
  const commerceEdge = openCommerceEdge({
    schemes: core.runtime.schemes,
    // A packaged app ignores an address that was set on this computer.
    serviceUrl: environment.packaged ? undefined : environment.childProcessEnvironment.TAMB_PREPAID_EDGE_URL,
  });

  return {
    name: 'accounts',
    handlers: [
      signInHandlers({ auth, switchAccount, account, api, access, settings, clipboard }),
      accessHandlers({ account, accessReader: createAccessReader({ account, clock }), noteAccess }),
      teamHandlers({ account, api, teamSelection: teams, photoOf }),
      machineHandlers({ api }),
      experimentHandlers({ experiments }),
      usageHandlers({ account, api, commerceEdge: { ...commerceEdge, clock }, texts }),
      privacyHandlers({ account }),
      referralHandlers({ account, clock }),
      { getClockLead: async () => accounts.clockLead.getMs() },
    ],
    finishBeforeQuit: auth.finishRefreshes,
    noteAccountDeparted: null,
    noteTeamChanged: null,
    dispose: () => void accounts.dispose(),
  };
}
