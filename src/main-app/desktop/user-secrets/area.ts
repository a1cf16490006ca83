import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { fenceAccount } from '../../accounts/accountFence.ts';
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
  const botSecrets = createSecretsClient(deps);
  function carryUserSecretsToOrvoBot(request: { serverId: string; names: string[] }) {
    const account = fenceAccount(deps.core.settings);
    const own = new Map(
      Object.entries((account.scope !== undefined && userSecretsStore.export(account.scope)?.secrets) || {}),
    );
    return copyCardSecrets(
      {
        box: boxCardSecrets(deps.box.legs.legs),
        reveal: (name) => own.get(name),
        async put(serverId, name, value) {
          account.requireHere();
          return botSecrets.put(serverId, { name, description: '', value });
        },
        reportFailure: (error) => reportDesktopEdgeFailure('user-secrets', 'carry', error),
      },
      request,
    );
  }
  return { name: 'user-secrets', handlers: [{ listSecrets, carryUserSecretsToOrvoBot }] };
}
