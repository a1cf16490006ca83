import { SECRETS_LOCKED_ERROR } from '../../../desktop-runtime/contract/secrets.ts';
import { TambDomainError } from '../../../foundation/errors/domainError.ts';
import { errorClassOf } from '../../../foundation/errors/errorText.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { UserSecretsSnapshot } from './secretsStore.ts';

export type BoxPushReport = { trigger: string } & (
  | { outcome: 'ok'; accountScope: AccountScope; departing: boolean; secretCount: number; applied: boolean }
  | { outcome: 'failed'; errorClass: 'keychain_locked' | 'other' }
  | {
      outcome: 'failed';
      errorClass: 'host_unreachable';
      scope: { accountScope: AccountScope };
      secretCount: number;
    }
);

/** Brings the current account's secrets to the box, always all of them and one set after the other. */
export interface BoxSecretsPush {
  push(trigger: string): Promise<boolean>;
  /** `beforeSend` may still stop it. */
  pushOrThrow(trigger: string, beforeSend?: () => void | Promise<void>): Promise<void>;
  /** Takes no more, and waits for the one that is running. */
  stopForQuit(): Promise<void>;
}

class BoxSecretsPushStoppedError extends TambDomainError {
  override name = 'BoxSecretsPushStoppedError';
}

export interface BoxSecretsPushDeps {
  exportSnapshot(): UserSecretsSnapshot | Promise<UserSecretsSnapshot>;
  setBoxSecrets(snapshot: UserSecretsSnapshot): Promise<{ isApplied?: boolean }>;
  isAccountDeparting(): boolean;
  record(report: BoxPushReport): void;
}

export function createBoxSecretsPush(deps: BoxSecretsPushDeps): BoxSecretsPush {
  const { record } = deps;
  const pushes = createTaskQueue();
  let isStopped = false;

  const exported = async (trigger: string) => {
    try {
      return await deps.exportSnapshot();
    } catch (error) {
      const isLocked = errorClassOf(error) === SECRETS_LOCKED_ERROR;
      record({ outcome: 'failed', trigger, errorClass: isLocked ? 'keychain_locked' : 'other' });
      throw error;
    }
  };
  const pushNow = async (trigger: string, beforeSend?: () => void | Promise<void>) => {
    if (isStopped) throw new BoxSecretsPushStoppedError('The app is quitting');
    const departing = deps.isAccountDeparting();
    const snapshot = await exported(trigger);
    await beforeSend?.();
    const { accountScope } = snapshot;
    const secretCount = Object.keys(snapshot.secrets).length;
    try {
      const { isApplied } = await deps.setBoxSecrets(snapshot);
      const applied = isApplied === true;
      record({ outcome: 'ok', trigger, accountScope, departing, secretCount, applied });
    } catch (error) {
      const errorClass = 'host_unreachable';
      record({ outcome: 'failed', trigger, errorClass, scope: { accountScope }, secretCount });
      throw error;
    }
  };

  const pushOrThrow: BoxSecretsPush['pushOrThrow'] = (trigger, beforeSend) =>
    pushes.run(() => pushNow(trigger, beforeSend));
  return {
    pushOrThrow,
    push: (trigger) =>
      pushOrThrow(trigger).then(
        () => true,
        () => false,
      ),
    async stopForQuit() {
      isStopped = true;
      await pushes.settled();
    },
  };
}
