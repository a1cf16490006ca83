import { errorLogTag } from '../../foundation/errors/errorText.ts';
import { readCurrentLocalToolSettings } from '../../foundation/local-tools/currentSettings.ts';
import { createUserComputerClient } from '../provider/backendLine.ts';
import {
  type CloseOptions,
  type ProviderOptions,
  startUserComputerProvider,
  type UserComputerProvider,
} from '../provider/userComputerProvider.ts';
import type { LoopEvent } from '../provider/watchLoop.ts';
import { createUploadSpool } from '../uploads/uploadSpool.ts';
import type { DaemonReporting } from './crashReporting.ts';
import type { CredentialFiles } from './credentialFiles.ts';

export interface ProviderSetDeps
  extends Pick<
    ProviderOptions,
    'executor' | 'taken' | 'isSupervised' | 'variant' | 'onInflightChanged' | 'clock' | 'log'
  > {
  files: Pick<CredentialFiles, 'readChannels' | 'bearerFor'>;
  clientHeaders: Record<string, string>;
  userData: string;
  stateFolder: string;
  reporting: DaemonReporting | undefined;
  onRejected(): void;
}

/** One provider for each account that the credential file names. */
export function createProviderSet(deps: ProviderSetDeps) {
  const { files } = deps;
  const providers = new Map<string, UserComputerProvider>();
  const leaving = new Set<Promise<void>>();
  /** The credential that the backend refused, by account, until the supervisor has written another. */
  const rejected = new Map<string, string>();

  const log = (line: string) => deps.log(`[user-computer-provider] ${line}`);
  const onLoopEvent = (event: LoopEvent) => {
    if (event.kind === 'outage') {
      log(`watch outage ${JSON.stringify(event.outage)}`);
      deps.reporting?.reportOutage(event.outage);
    }
    if (event.kind === 'presence-withdraw-failed')
      log(`presence withdraw failed: ${errorLogTag(event.error)}`);
    if (event.kind !== 'credential-refused') return;
    rejected.set(event.channel.accountScope, event.channel.credential);
    deps.onRejected();
  };
  const start = (accountScope: string) => {
    const uploads = createUploadSpool(deps.stateFolder);
    return startUserComputerProvider({
      ...deps,
      uploads,
      accountScope,
      resolveChannel: () =>
        files.readChannels().find((channel) => channel.accountScope === accountScope) ?? null,
      createClient: (baseUrl) =>
        createUserComputerClient(baseUrl, {
          headers: deps.clientHeaders,
          bearerFor: files.bearerFor,
          uploads,
        }),
      getStanding: () => readCurrentLocalToolSettings(deps.userData, accountScope).permission,
      onLoopEvent,
    });
  };
  const dismiss = (accountScope: string, options: CloseOptions) => {
    const closed = providers.get(accountScope)?.close(options);
    providers.delete(accountScope);
    if (!closed) return;
    leaving.add(closed);
    void closed.then(() => leaving.delete(closed));
  };

  return {
    all: () => [...providers.values()],
    rejectedAccountScopes: () => [...rejected.keys()].sort(),
    followChannels() {
      const credentials = new Map(
        files.readChannels().map((channel) => [channel.accountScope, channel.credential]),
      );
      for (const [scope, refused] of rejected) if (credentials.get(scope) !== refused) rejected.delete(scope);
      for (const scope of providers.keys())
        if (!credentials.has(scope)) dismiss(scope, { withdrawPresence: true });
      for (const scope of credentials.keys()) if (!providers.has(scope)) providers.set(scope, start(scope));
    },
    async close(options: CloseOptions) {
      for (const scope of providers.keys()) dismiss(scope, options);
      await Promise.all(leaving);
    },
  };
}
