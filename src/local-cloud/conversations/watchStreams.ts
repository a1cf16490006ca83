import { randomUUID } from 'node:crypto';
import type { Clock } from '../../foundation/clock.ts';
import { createListeners, type Listeners } from '../../foundation/ports/listeners.ts';
import { OrvoBotBoxDiskPressureLevel } from '../../proto/duzaziru/v1/agent_state_pb.js';
import type { WatchOrvoBotTranscriptsRequest } from '../../proto/duzaziru/v1/transcripts_pb.js';
import type { Boxes } from '../box/boxes.ts';
import { createFrameQueue, type FrameQueue } from '../serving/frameQueue.ts';
import type { CloudAccount, WorldChange } from '../world/accounts.ts';
import type { Bot } from '../world/bot.ts';
import { clientStateOf, liveStateOf } from './botState.ts';
import { rosterFrame, settingsFrame } from './rosterFrames.ts';
import { changeFrame, frameOf, replayFrames, type WatchFrame } from './transcriptRows.ts';
import { turnFailedFrame } from './turnFailures.ts';

const FAMILY_OF_WORK = {
  'agent-tasks-changed': 'agentTasks',
  'agent-meetings-changed': 'meetings',
  'automations-changed': 'automations',
  'bot-skills-changed': 'botPlugins',
  'bot-secrets-changed': 'botSecrets',
  subagents: 'subagents',
  'library-docs': 'libraryDocs',
};

/** The open watch streams, by which server Bots speak. They tell of the box's Bots, too. */
export interface WatchStreams {
  open(
    account: CloudAccount,
    request: Pick<WatchOrvoBotTranscriptsRequest, 'cursors' | 'includeUnlistedAgents'>,
    signal: AbortSignal,
  ): AsyncIterable<WatchFrame>;
  end(): void;
  /** Other streams of the backend end with them. */
  ended: Listeners<[]>;
  /** Sends again what the streams have sent already. */
  repeatRows(): void;
}

const HEARTBEAT_MS = 15_000;

export function createWatchStreams({ clock, boxes }: { clock: Clock; boxes: Boxes }): WatchStreams {
  const ended = createListeners();
  const streams = new Set<{ frames: FrameQueue<WatchFrame>; repeatRows: () => void }>();
  const heartbeat = () => frameOf({ case: 'heartbeat', value: { serverTimeMs: BigInt(clock.now()) } });

  /** Only the box itself says whether there is an update. */
  const boxFrame = (account: CloudAccount, { isSnapshot }: { isSnapshot: boolean }) =>
    frameOf({
      case: 'boxState',
      value: {
        snapshot: isSnapshot,
        state: {
          runState: boxes.runStateOf(account),
          recreateInFlight: boxes.isAway(account),
          diskPressure: OrvoBotBoxDiskPressureLevel.NONE,
          updatedAtMs: BigInt(clock.now()),
        },
      },
    });

  return {
    async *open(account, { cursors: asked, includeUnlistedAgents }, signal) {
      const cursors = asked.filter((cursor) => account.bots.find(cursor.agentId));
      const isWatched = (agentId: string) =>
        includeUnlistedAgents === true || cursors.some((cursor) => cursor.agentId === agentId);
      const framesOf = (change: WorldChange): WatchFrame[] => {
        switch (change.kind) {
          case 'bot':
            return [stateFrame([change.bot], { isSnapshot: false })];
          case 'roster':
            return [rosterFrame(change.bot, change.change, clock.now())];
          case 'settings':
            return [settingsFrame(change.fields, clock.now())];
          case 'transcript':
            return isWatched(change.transcript.record.agentId)
              ? [changeFrame(change.transcript, change.change)]
              : [];
          case 'box-state':
            return [boxFrame(account, { isSnapshot: false })];
          case 'computer':
          case 'call-news':
          case 'box-away':
          case 'teams':
            return [];
          case 'work': {
            const { agentId, channel } = change;
            const families = [FAMILY_OF_WORK[channel]];
            return [frameOf({ case: 'agentStateChanged', value: { agentId, families } })];
          }
          case 'computer-action': {
            const { action } = change;
            const actions = [{ ...action, atMs: BigInt(action.atMs) }];
            return [frameOf({ case: 'computerActions', value: { actions } })];
          }
          case 'page':
            return [frameOf({ case: 'pageTitleChanged', value: change.change })];
          case 'turn-failed':
            // A box reports its own Bots' failures in the trays.
            return account.bots.find(change.failure.agentId)?.runsOn === 'server'
              ? [turnFailedFrame(change.failure, clock.now())]
              : [];
        }
      };
      const replay = (afterVersion?: number) =>
        cursors.flatMap(({ agentId, sessionId, generation, afterUpdatedSeq }) =>
          replayFrames(account.transcript(agentId, sessionId), {
            generation,
            version: afterVersion ?? Number(afterUpdatedSeq),
          }),
        );

      const frames = createFrameQueue<WatchFrame>(signal);
      frames.push(
        frameOf({ case: 'connected', value: { streamId: randomUUID(), serverTimeMs: BigInt(clock.now()) } }),
        ...replay(),
        stateFrame(account.bots.all(), { isSnapshot: true }),
        boxFrame(account, { isSnapshot: true }),
        heartbeat(),
      );
      const stream = { frames, repeatRows: () => frames.push(...replay(0)) };
      const stopListening = account.changes.add((change) => frames.push(...framesOf(change)));
      const beat = () => {
        frames.push(heartbeat());
        beating = clock.schedule(HEARTBEAT_MS, beat);
      };
      let beating = clock.schedule(HEARTBEAT_MS, beat);
      streams.add(stream);
      try {
        yield* frames.all();
      } finally {
        streams.delete(stream);
        beating.dispose();
        stopListening();
      }
    },
    ended,
    end() {
      for (const { frames } of streams) frames.end();
      ended.tell();
    },
    repeatRows: () => streams.forEach((stream) => stream.repeatRows()),
  };
}

const stateFrame = (bots: readonly Bot[], { isSnapshot }: { isSnapshot: boolean }) =>
  frameOf({
    case: 'agentState',
    value: { live: bots.map(liveStateOf), client: bots.map(clientStateOf), snapshot: isSnapshot },
  });
