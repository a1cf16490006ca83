import type { ArgsOf, MainEdgeMethod } from '../../contracts/host/mainEdge.ts';
import type { Level } from './telemetry.ts';

type Warns<Report> = (report: Report) => boolean;
type ClientFailure = ArgsOf<'reportClientFailure'>;

/** Which reports tell of trouble that the user has felt. All others are for information. */
const REPORT_WARNS: {
  [Method in Extract<MainEdgeMethod, `report${string}`>]?: Warns<ArgsOf<Method>>;
} = {
  reportAgentLoad: ({ outcome }) => outcome === 'failed',
  reportRenderTtfr: ({ outcome }) => outcome === 'timeout',
  reportRenderStream: ({ outcome }) => outcome === 'timeout',
  reportSendAck: ({ outcome }) => outcome === 'timeout',
  reportTurnClientOutcome: ({ outcome }) => outcome === 'error',
  reportVncSession: ({ phase, clean }) => phase === 'failed' || clean === false,
  reportAccessBlocked: ({ edge }) => edge === 'blocked',
  reportAgentsUnreachable: ({ phase }) => phase === 'entered',
};

const always = () => true;
/** A connection that still waits when it is reported has kept the caller waiting. */
function voiceCallConnectWarns({ phase }: Extract<ClientFailure, { kind: 'voice_call_connect' }>): boolean {
  return phase === 'failed' || phase === 'waiting';
}

const FAILURE_WARNS: {
  [Kind in ClientFailure['kind']]?: Warns<Extract<ClientFailure, { kind: Kind }>>;
} = {
  client_resource: ({ state }) => state === 'failed',
  policy_stopped: always,
  renderer_boundary_caught: always,
  pane_boundary: always,
  unclaimed_card_key: always,
  media_video_error: always,
  client_restore: always,
  client_persistence: ({ outcome }) => outcome !== 'ok',
  send_queued_flush: ({ outcome }) => outcome !== 'delivered',
  transcript_first_layout: ({ reason }) => reason === 'ceiling',
  transcript_paint_rows_changed: always,
  voice_call: ({ event }) =>
    event.phase === 'fault' ||
    event.phase === 'connect_stalled' ||
    (event.phase === 'ended' && (event.outcome === 'failed' || event.outcome === 'disconnected')),
  voice_call_connect: voiceCallConnectWarns,
  voice_call_fault: always,
  voice_call_delivery: ({ settlement }) => settlement !== 'delivered',
  voice_memo: ({ event }) => event.phase === 'fault',
};

export const levelOfReport = (method: string, report: object): Level =>
  warns(REPORT_WARNS, method, report) ? 'warn' : 'info';

export const levelOfFailure = (failure: ClientFailure): Level =>
  warns(FAILURE_WARNS, failure.kind, failure) ? 'warn' : 'info';

const warns = (rules: object, name: string, report: object) =>
  (rules as Record<string, Warns<object> | undefined>)[name]?.(report) === true;
