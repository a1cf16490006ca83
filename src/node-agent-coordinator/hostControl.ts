import type { PortSession } from '../foundation/edge/portSession.ts';
import type {
  ControlAnswers,
  ControlArgs,
  ControlMethod,
  CoordinatorReport,
  CrashReport,
  ServerTranscriptAccess,
  TraceRoot,
} from '../contracts/coordinator/control.ts';
import type { ServerReadReply } from '../contracts/coordinator/serverReadReply.ts';
import type { SourceFailure } from '../contracts/coordinator/sourceFailure.ts';
import { HostRefusedError } from './hostRefusedError.ts';

type Ask<Method extends ControlMethod> = (
  args: ControlArgs<Method>,
  signal?: AbortSignal,
) => Promise<ControlAnswers[Method]>;

/** Everything that the coordinator asks of the host. Add new requests here, with their answers on the host's side. */
export interface HostControl {
  resolveGatewayConnection: Ask<'resolveGatewayConnection'>;
  /** Tells the host that a person waits for the box, so that a sleeping one is woken. */
  requestBoxIntent(): Promise<{ isLive: boolean }>;
  terminateProcess(request: { pid: number }): Promise<void>;
  performServerAgentAction(request: { method: string; args: unknown }): Promise<ServerReadReply>;
  serverRead(method: string, args: unknown, signal?: AbortSignal): Promise<ServerReadReply>;
  resolveServerTranscriptTail(signal?: AbortSignal): Promise<ServerTranscriptAccess>;
  resolveTraceRoot(): Promise<TraceRoot>;
  reportProcessCrash(crash: CrashReport): Promise<void>;
  mintLocalExecDaemonCredential: Ask<'mintLocalExecDaemonCredential'>;
  sealLocalExecFile: Ask<'sealLocalExecFile'>;
  spawnLocalExecDaemon: Ask<'spawnLocalExecDaemon'>;
  requestWebAuthnConsent: Ask<'requestWebAuthnConsent'>;
  requestWebAuthnPin: Ask<'requestWebAuthnPin'>;
  showWebAuthnNotice: Ask<'showWebAuthnNotice'>;
  endWebAuthnPrompt: Ask<'endWebAuthnPrompt'>;
  /** Never fails, and waits for nothing. */
  report(report: CoordinatorReport): void;
}

/** Speaks to the host over the control port. */
export function createHostControl(
  session: Pick<PortSession<SourceFailure>, 'call' | 'postEvent'>,
): HostControl {
  const ask = async <Method extends ControlMethod>(
    method: Method,
    args: ControlArgs<Method>,
    signal?: AbortSignal,
  ): Promise<ControlAnswers[Method]> => {
    const outcome = await session.call(method, args, { signal });
    if (outcome.status === 'ok') return outcome.value as ControlAnswers[Method];
    signal?.throwIfAborted();
    throw new HostRefusedError(method, outcome.failure);
  };
  return {
    resolveGatewayConnection: (request, signal) => ask('resolveGatewayConnection', request, signal),
    requestBoxIntent: () => ask('requestBoxIntent', null),
    terminateProcess: (request) => ask('terminateProcess', request),
    performServerAgentAction: (request) => ask('performServerAgentAction', request),
    serverRead: (method, args, signal) => ask('serverRead', { method, args }, signal),
    resolveServerTranscriptTail: (signal) => ask('resolveServerTranscriptTail', null, signal),
    resolveTraceRoot: () => ask('resolveTraceRoot', null),
    reportProcessCrash: (crash) => ask('reportProcessCrash', crash),
    mintLocalExecDaemonCredential: (request, signal) => ask('mintLocalExecDaemonCredential', request, signal),
    sealLocalExecFile: (request, signal) => ask('sealLocalExecFile', request, signal),
    spawnLocalExecDaemon: (request, signal) => ask('spawnLocalExecDaemon', request, signal),
    requestWebAuthnConsent: (request, signal) => ask('requestWebAuthnConsent', request, signal),
    requestWebAuthnPin: (request, signal) => ask('requestWebAuthnPin', request, signal),
    showWebAuthnNotice: (request, signal) => ask('showWebAuthnNotice', request, signal),
    endWebAuthnPrompt: (request, signal) => ask('endWebAuthnPrompt', request, signal),
    report: ({ kind, ...report }) => session.postEvent(kind, report),
  };
}
