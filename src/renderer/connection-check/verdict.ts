import {
  NETWORK_TARGETS,
  type NetworkProblem,
  type NetworkStep,
  type NetworkTarget,
} from '../../contracts/host/networkDiagnostics.ts';
import type { MessageId } from '../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { text } from './messages.ts';

export interface CheckState {
  phase: 'running' | 'finished' | 'broken';
  steps: readonly NetworkStep[];
}

export interface CheckRow {
  target: NetworkTarget;
  state: 'ok' | 'note' | 'failed' | 'skipped' | 'running' | 'waiting';
  title: string;
  detail: string;
  durationMs: number | null;
}

const SLOW_MS = 1_000;

const problemTexts: Record<NetworkProblem, MessageId> = {
  dns: text.dns,
  refused: text.refused,
  reset: text.reset,
  timed_out: text.timedOut,
  no_route: text.noRoute,
  offline: text.offline,
  network_changed: text.networkChanged,
  proxy: text.proxy,
  certificate: text.certificate,
  tls: text.tls,
  region_refusal: text.region,
  foreign_response: text.foreign,
  server_error: text.serverError,
  unreadable_error: text.unreadable,
  no_address: text.noAddress,
  asleep: text.asleep,
  stream_stalled: text.stalled,
  stream_silent: text.silent,
  upgrade_failed: text.upgradeFailed,
};

const advice: Partial<Record<NetworkProblem, MessageId>> = {
  dns: text.adviseOnline,
  no_route: text.adviseOnline,
  offline: text.adviseOnline,
  timed_out: text.adviseOnline,
  proxy: text.adviseProxy,
  certificate: text.adviseCertificate,
  tls: text.adviseCertificate,
  foreign_response: text.adviseForeign,
  region_refusal: text.adviseRegion,
};

const targetTexts: Record<NetworkTarget, { title: MessageId; reached: MessageId }> = {
  backend: { title: text.backend, reached: text.answers },
  gateway: { title: text.gateway, reached: text.answers },
  'event-stream': { title: text.eventStream, reached: text.staysOpen },
  'remote-desktop': { title: text.remoteDesktop, reached: text.canBeWatched },
};

/** What was found, and what helps. */
export function verdictOf({ phase, steps }: CheckState): { title: MessageId; detail: MessageId } {
  if (phase === 'running') return { title: text.checking, detail: text.checkingDetail };
  if (phase === 'broken') return { title: text.unfinished, detail: text.unfinishedDetail };
  const failed = steps.find(({ outcome }) => outcome === 'failed');
  if (!failed) return { title: text.connected, detail: connectedDetail(steps) };
  // Once the service has answered, the network is fine.
  const isNetworkInDoubt = failed.target === 'backend' && failed.problem !== 'server_error';
  const advised =
    (failed.problem && advice[failed.problem]) ?? (isNetworkInDoubt ? text.adviseOnline : text.adviseLater);
  switch (failed.target) {
    case 'backend':
      return { title: text.backendFailed, detail: advised };
    case 'gateway':
      return { title: text.gatewayFailed, detail: advised };
    case 'event-stream':
      return { title: text.streamFailed, detail: text.streamFailedDetail };
    case 'remote-desktop':
      return { title: text.screenFailed, detail: text.screenFailedDetail };
  }
}

function connectedDetail(steps: readonly NetworkStep[]): MessageId {
  if (steps.some(({ problem }) => problem === 'asleep')) return text.connectedAsleep;
  return steps.some(({ durationMs }) => durationMs >= SLOW_MS) ? text.connectedSlowly : text.connectedDetail;
}

export const rowsOf = ({ phase, steps }: CheckState, { say }: Texts): CheckRow[] =>
  NETWORK_TARGETS.map((target, index) => {
    const { title, reached } = targetTexts[target];
    const row = { target, title: say(title), durationMs: null };
    const step = steps[index];
    if (!step) {
      if (phase !== 'running') return { ...row, state: 'skipped', detail: say(text.notTried) };
      if (index === steps.length) return { ...row, state: 'running', detail: say(text.waiting) };
      const detail = say(index === steps.length + 1 ? text.next : text.afterThat);
      return { ...row, state: 'waiting', detail };
    }
    const { outcome, problem, certificate, durationMs } = step;
    if (outcome === 'failed')
      return { ...row, state: 'failed', detail: say(problem ? problemTexts[problem] : text.unreadable) };
    if (outcome === 'skipped')
      return {
        ...row,
        state: 'skipped',
        detail: say(target === 'gateway' && problem === 'asleep' ? text.asleep : text.notTried),
      };
    if (!certificate) return { ...row, state: 'ok', detail: say(reached), durationMs };
    const { issuer, authorizationError } = certificate;
    return authorizationError
      ? { ...row, state: 'note', detail: say(text.foreignCertificate, { issuer }), durationMs }
      : { ...row, state: 'ok', detail: say(text.certificateFrom, { issuer }), durationMs };
  });
