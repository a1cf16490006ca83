import type { Boxes } from '../box/boxes.ts';
import type { WatchStreams } from '../conversations/watchStreams.ts';
import type { Tunnels } from '../egress/tunnels.ts';
import type { GatewayEvents } from '../gateway/gatewayEvents.ts';
import type { Habits } from '../parts.ts';
import type { Screens } from '../screen/screens.ts';
import type { Cable } from '../serving/cable.ts';
import type { CallRecord } from '../serving/callRecord.ts';
import type { Faults } from '../serving/faults.ts';
import type { Logins } from '../sign-in/logins.ts';
import type { Sessions } from '../sign-in/sessions.ts';
import { firstEmail } from '../sign-in/website.ts';
import type { SpeechService } from '../voice/speechService.ts';
import type { Accounts } from '../world/accounts.ts';
import { setTeams } from '../world/teams.ts';
import type { CloudControl } from './control.ts';

export function createControl(deps: {
  accounts: Accounts;
  logins: Logins;
  sessions: Sessions;
  record: CallRecord;
  faults: Faults;
  events: GatewayEvents;
  watchStreams: WatchStreams;
  boxes: Boxes;
  tunnels: Tunnels;
  cable: Cable;
  screens: Screens;
  speech: SpeechService;
  habits: Habits;
}): CloudControl {
  const { accounts, logins, sessions, record, faults, events, watchStreams, boxes, cable, habits } = deps;
  return {
    async approveLogin({ url, email = firstEmail, teamId }) {
      const query = new URL(url).searchParams;
      const [uuid, challenge] = [query.get('uuid'), query.get('challenge')];
      if (!uuid || !challenge) throw new Error('A login address has a uuid and a challenge.');
      logins.approve({ uuid, challenge }, { email, teamId });
    },
    async setTeams({ email = firstEmail, teams }) {
      setTeams(accounts.ofEmail(email), teams);
    },
    calls: async (of) => record.calls(of?.call),
    waitForCalls: ({ call, count }) => record.waitFor(call, count),
    entries: async ({ email, agentId, sessionId }) =>
      accounts.ofEmail(email).transcript(agentId, sessionId).page({ limit: Infinity }).entries,
    issuedTokens: async () => sessions.issuedTokens(),
    setFault: async (fault) => faults.set(fault),
    clearFaults: async () => faults.clear(),
    setReachable: async ({ isReachable }) => cable.setPlugged(isReachable),
    sendEvent: async (event) => events.send(event),
    disturbNextEvent: async ({ disturbance, channel = 'transcript' }) =>
      events.disturbNext(disturbance, channel),
    cutEventStreams: async ({ kind }) => events[kind](),
    endWatchStreams: async () => watchStreams.end(),
    repeatWatchedRows: async () => watchStreams.repeatRows(),
    sleepBox: async () => boxes.sleep(),
    egressRoute: async ({ email = firstEmail }) => deps.tunnels.of(accounts.ofEmail(email)).route(),
    readScreen: async ({ email = firstEmail }) => deps.screens.read(accounts.ofEmail(email)),
    disturbScreens: async ({ kind }) => deps.screens.disturb(kind),
    scriptCaller: async ({ email = firstEmail, lines }) => deps.speech.script(accounts.ofEmail(email), lines),
    disturbCalls: async ({ email = firstEmail, kind }) => deps.speech.disturb(accounts.ofEmail(email), kind),
    setHabits: async (changed) => void Object.assign(habits, changed),
  };
}
