import { randomUUID } from 'node:crypto';
import type { Clock } from '../../foundation/clock.ts';
import type { GatewayEvent } from '../../contracts/coordinator/gatewayWire.ts';
import type { Response } from '../serving/loopback.ts';
import { routinesOf } from '../tasks/routines.ts';
import { subagentsOf } from '../tasks/subagents.ts';
import type { CloudAccount, WorldChange } from '../world/accounts.ts';
import { isOwnBot } from '../world/bot.ts';
import {
  type EventDisturbance,
  type EventStream,
  firstWideCharacter,
  openEventStream,
} from './eventStream.ts';
import { botEvent, type RunId, rosterEvent, transcriptEvents } from './events.ts';

/** The open event streams of all boxes. */
export interface GatewayEvents {
  run(): RunId;
  open(account: CloudAccount, response: Response): void;
  send(event: GatewayEvent, account?: CloudAccount): void;
  /** Disturbs the channel's next event that can be disturbed this way. */
  disturbNext(disturbance: EventDisturbance, channel: string): void;
  drop(): void;
  silence(): void;
  /** Ends every stream and takes new epochs, as a restarted gateway does. */
  restart(): void;
}

interface Line {
  streams: Set<EventStream>;
  rosterSequence: number;
}

export function createGatewayEvents({ clock }: { clock: Clock }): GatewayEvents {
  const newRun = () => randomUUID().slice(0, 8);
  let run = newRun();
  let next: { disturbance: EventDisturbance; channel: string } | undefined;
  const lines = new Map<CloudAccount, Line>();
  const forEachStream = (act: (stream: EventStream) => void) => {
    for (const line of lines.values()) for (const stream of [...line.streams]) act(stream);
  };

  const lineOf = (account: CloudAccount) => {
    const known = lines.get(account);
    if (known) return known;
    const line: Line = { streams: new Set(), rosterSequence: 1 };
    lines.set(account, line);
    // Listens even while no stream is open: the roster's numbers must grow with every change.
    account.changes.add((change) => {
      if (change.kind === 'box-away') for (const stream of [...line.streams]) stream.end();
      for (const event of eventsOf(account, line, change)) send(line, event);
    });
    return line;
  };
  const eventsOf = (account: CloudAccount, line: Line, change: WorldChange): GatewayEvent[] => {
    if (change.kind === 'bot')
      return isOwnBot(change.bot) ? [botEvent(account, change.bot, run, ++line.rosterSequence)] : [];
    // Only a whole roster can say that a Bot is gone.
    if (change.kind === 'roster' && change.change === 'deleted')
      return [rosterEvent(account, run, ++line.rosterSequence)];
    // Also sent for Bots on the server, since the backend's stream has no such event.
    if (change.kind === 'call-news') return [{ channel: 'voice-call-nudge', payload: change.news }];
    if (change.kind === 'computer') return [{ channel: 'forever-box-status', payload: change.status }];
    if (change.kind === 'computer-action' && account.bots.find(change.action.agentId)?.runsOn === 'box')
      return [{ channel: 'computer-actions', payload: { actions: [change.action] } }];
    if (change.kind === 'work' && account.bots.find(change.agentId)?.runsOn === 'box') {
      const { channel, agentId } = change;
      // The backend keeps these documents, and the box doesn't hear of their changes.
      if (channel === 'library-docs') return [];
      if (channel === 'automations-changed') {
        const automations = routinesOf(account, agentId, clock).list();
        return [{ channel: 'agents-automation', payload: { agentId, automations } }];
      }
      if (channel !== 'subagents') return [{ channel, payload: { agentId } }];
      const subagents = subagentsOf(account, agentId, clock.now()).running();
      return [{ channel, payload: { parentAgentId: agentId, subagents } }];
    }
    if (change.kind !== 'transcript') return [];
    const isInBox = account.bots.find(change.transcript.record.agentId)?.runsOn === 'box';
    return isInBox ? transcriptEvents(change.transcript, change.change, run) : [];
  };
  const send = (line: Line, event: GatewayEvent) => {
    const disturbance = takeDisturbance(event);
    for (const stream of line.streams) stream.send(event, disturbance);
  };
  const takeDisturbance = (event: GatewayEvent) => {
    if (next?.channel !== event.channel) return undefined;
    const { disturbance } = next;
    if (disturbance === 'split-character' && firstWideCharacter(Buffer.from(JSON.stringify(event))) < 0)
      return undefined;
    next = undefined;
    return disturbance;
  };

  return {
    run: () => run,
    open(account, response) {
      const line = lineOf(account);
      const stream = openEventStream(response, { clock, ended: () => line.streams.delete(stream) });
      line.streams.add(stream);
      stream.send(rosterEvent(account, run, line.rosterSequence));
    },
    send(event, account) {
      for (const [of, line] of lines) if (!account || of === account) send(line, event);
    },
    disturbNext(disturbance, channel) {
      next = { disturbance, channel };
    },
    drop: () => forEachStream((stream) => stream.end()),
    silence: () => forEachStream((stream) => stream.silence()),
    restart() {
      run = newRun();
      forEachStream((stream) => stream.end());
    },
  };
}
