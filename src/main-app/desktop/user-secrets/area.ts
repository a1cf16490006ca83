import type { HostArea } from '../../hostArea.ts';
import { createUserSecretsServices, type UserSecretsDeps } from './userSecretsServices.ts';

/** Pages learn the names of the user's secrets, never their values. */
export function createUserSecretsArea(deps: UserSecretsDeps): HostArea {
  const { userSecretsStore } = createUserSecretsServices(deps);
  const listSecrets = async () => {
    const scope = deps.core.settings.getActiveAccountScope();
    const snapshot = scope === undefined ? null : userSecretsStore.export(scope);
    return { keys: Object.keys(snapshot?.secrets ?? {}).sort() };
  };
  return { name: 'user-secrets', handlers: [{ listSecrets }] };
}
