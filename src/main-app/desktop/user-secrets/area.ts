import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { fenceAccount } from '../../accounts/accountFence.ts';
import { AccountChangedFailure, backendAccessForScope } from '../../accounts/backend/accountClients.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { createSecretsClient } from '../../bot-services/contents/secrets.ts';
import type { HostArea } from '../../hostArea.ts';
import { boxCardSecrets } from './boxCardSecrets.ts';
import { copyCardSecrets } from './cardSecretCopy.ts';
import { createUserSecretsServices, type UserSecretsDeps } from './userSecretsServices.ts';

/** Pages learn the names of the user's secrets, never their values. */
export function createUserSecretsArea(deps: UserSecretsDeps & { access: BackendAccess }): HostArea {
  const { userSecretsStore } = createUserSecretsServices(deps);
  const listSecrets = async () => {
    const scope = deps.core.settings.getActiveAccountScope();
    const snapshot = scope === undefined ? null : userSecretsStore.export(scope);
    return { keys: Object.keys(snapshot?.secrets ?? {}).sort() };
  };
  async function carryUserSecretsToOrvoBot(request: { serverId: string; names: string[] }) {
    const { scope, requireHere } = fenceAccount(deps.core.settings);
    if (scope === undefined) throw new AccountChangedFailure();
    const own = new Map(Object.entries(userSecretsStore.export(scope)?.secrets ?? {}));
    const botSecrets = createSecretsClient({ access: backendAccessForScope(deps.access, scope) });
    const card = boxCardSecrets(deps.box.legs.legs);
    /** The box changes hands a little before or after the sign-in. */
    const requireOwnBox = () => {
      requireHere();
      if (deps.box.accountScope() !== scope) throw new AccountChangedFailure();
    };
    return copyCardSecrets(
      {
        box: {
          async revealCard(names) {
            requireOwnBox();
            return card.revealCard(names);
          },
          async carryToBot(serverId, names) {
            requireOwnBox();
            return card.carryToBot(serverId, names);
          },
        },
        reveal: (name) => own.get(name),
        async put(serverId, name, value) {
          requireHere();
          return botSecrets.put(serverId, { name, description: '', value });
        },
        reportFailure: (error) => reportDesktopEdgeFailure('user-secrets', 'carry', error),
      },
      request,
    );
  }
  return {
    name: 'user-secrets',
    handlers: [{ listSecrets, carryUserSecretsToOrvoBot }],
    noteAccountDeparted: null,
    noteTeamChanged: null,
  };
}
