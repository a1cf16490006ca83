import { join } from 'node:path';
import { boundedTelemetryToken, brandLiteralEnum } from '../../../foundation/log/telemetryValues.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import type { BoxArea } from '../../box/area.ts';
import { BOX_SECRETS_PUSH_EVENT } from '../../../contracts/host/telemetry/events/hostEdges.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import { type BoxPushReport, type BoxSecretsPush, createBoxSecretsPush } from './boxPush.ts';
import { openUserSecretsStore, type UserSecretsStore } from './secretsStore.ts';

export interface UserSecretsServices {
  userSecretsStore: UserSecretsStore;
  pushBoxSecrets: BoxSecretsPush;
}

export interface UserSecretsDeps {
  core: Pick<HostCore, 'folders' | 'settings'> & { runtime: Pick<HostCore['runtime'], 'life' | 'secrets'> };
  box: Pick<BoxArea, 'accountScope' | 'legs' | 'onBoxStream'>;
  telemetry: Pick<Telemetry, 'record'>;
}

/** Keeps the secrets that the user gives to their Bots, and the box in step with them. */
export function createUserSecretsServices({ core, box, telemetry }: UserSecretsDeps): UserSecretsServices {
  const { folders, runtime, settings } = core;
  const userSecretsStore = openUserSecretsStore(join(folders.userData, 'user-secrets.json'), runtime.secrets);
  const requireScope = () => {
    const scope = box.accountScope();
    if (scope === undefined) throw new AccountChangedFailure();
    return scope;
  };

  const pushBoxSecrets = createBoxSecretsPush({
    exportSnapshot() {
      const accountScope = requireScope();
      return userSecretsStore.export(accountScope) ?? { accountScope, secrets: {} };
    },
    async setBoxSecrets({ secrets, accountScope }) {
      if (requireScope() !== accountScope) throw new AccountChangedFailure();
      return (await box.legs.backgroundLegs.setBoxSecrets({ secrets })) ?? {};
    },
    isAccountDeparting: () => settings.getActiveAccountScope() !== box.accountScope(),
    record: (report) => recordPush(telemetry, report),
  });
  box.onBoxStream((isLive) => {
    const scope = isLive ? box.accountScope() : undefined;
    // A computer that was never given any secrets leaves those from other computers alone.
    if (scope !== undefined && userSecretsStore.has(scope)) void pushBoxSecrets.push('box-connected');
  });
  runtime.life.onQuitBegan((hold) => hold(pushBoxSecrets.stopForQuit()));
  return { userSecretsStore, pushBoxSecrets };
}

const recordPush = (telemetry: Pick<Telemetry, 'record'>, report: BoxPushReport) =>
  telemetry.record(BOX_SECRETS_PUSH_EVENT, report.outcome === 'ok' ? 'info' : 'warn', {
    outcome: brandLiteralEnum(report.outcome),
    trigger: boundedTelemetryToken(report.trigger),
    ...('secretCount' in report && { secret_count: report.secretCount }),
    ...(report.outcome === 'ok'
      ? { departing: report.departing, applied: report.applied }
      : { error_class: brandLiteralEnum(report.errorClass) }),
  });
