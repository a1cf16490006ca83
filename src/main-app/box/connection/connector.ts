import type { RebuildAnswer } from '../../../contracts/host/boxState.ts';
import type { BoxGatewayDescriptor } from '../../../contracts/host/gatewayDescriptor.ts';
import type { LocalExecDaemonCredentialHandoff } from '../../../contracts/daemon/credentialRecord.ts';
import type { DaemonCredentialRequest } from '../../../contracts/coordinator/control.ts';

export interface EnsureBoxRequest {
  /** Whether to wake the box, which is only for callers that wait for it. */
  wake?: boolean;
  /** Without it, the backend takes a box that sleeps for one that is missing. */
  supportsAsleepBox?: boolean;
}

export interface ConnectRequest extends EnsureBoxRequest {
  /** The gateway has refused the stored way. */
  isStoredRefused?: boolean | undefined;
}

export interface RecreateOptions {
  preserveData: boolean;
  /** The user has seen that a scheduled upgrade failed or was missed. */
  acknowledgeTerminalUpgradeSchedule?: boolean;
}

/** `dev-fallback`: this box is rebuilt by other means. */
export type RecreateOutcome = RebuildAnswer | { status: 'dev-fallback' };

/** The host's one way to the user's box. */
export interface BoxConnector {
  connect(request?: ConnectRequest): Promise<BoxGatewayDescriptor>;
  recreate?(options: RecreateOptions): Promise<RecreateOutcome>;
  forceRecreate?(): Promise<RebuildAnswer>;
  /** Gives a credential, or null when there is none now. Never fails. */
  issueLocalExecDaemonCredential?(
    request: DaemonCredentialRequest,
  ): Promise<LocalExecDaemonCredentialHandoff | null>;
  forgetLocalExecBoxCredential?(): void;
  /** A box that was blocked may be open now: the next question goes to the backend at once. */
  forgetBlock?(): void;
}
