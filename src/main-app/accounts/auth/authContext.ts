import type { Clock } from '../../../foundation/clock.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import type { DesktopEnvironment } from '../../../main-core/environment/desktopEnvironment.ts';
import type { SecretStorage } from '../../../main-core/secrets/secretStorage.ts';
import type { AuthStatus } from '../../../contracts/host/authStatus.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import type { CredentialSession } from './credentials/credentialSession.ts';
import type { SecureStorage } from './credentials/secureStorage.ts';
import type { StoredCredentials } from './credentials/storedCredentials.ts';
import type { OperationEpochs } from './operationEpochs.ts';

export type AuthEnvironment = Pick<
  DesktopEnvironment,
  | 'backend'
  | 'devLogin'
  | 'websiteUrl'
  | 'isolatedDeployment'
  | 'packaged'
  | 'selectedTeamIdOverride'
  | 'loginBrowserWaitOverrideMs'
  | 'childProcessEnvironment'
>;

/** What the files of the authentication service share. */
export interface AuthContext {
  secrets: SecretStorage;
  secureStorage: SecureStorage;
  clock: Clock;
  texts: Texts;
  environment: AuthEnvironment;
  telemetry: Pick<Telemetry, 'recordSignIn' | 'recordSession'>;
  epoch: OperationEpochs;
  session: CredentialSession;
  stored: StoredCredentials;
  /**
   * Runs the task after every earlier one, so that nobody sees half of a change. A task mustn't wait for anything that
   * may itself wait for this queue: a status, a team or a call to the backend.
   */
  mutateCredentials<T>(task: () => Promise<T>): Promise<T>;
  getStatus(): Promise<AuthStatus>;
  publish(status: AuthStatus): void;
  /** The status published last. Null when somebody has signed in or out since. */
  published(): AuthStatus | null;
  /** Publishes what holds now, never something older than what was published last. */
  publishCurrent(): Promise<AuthStatus>;
  /** The same, for callers that don't need the answer. Never fails. */
  publishSoon(): void;
}
