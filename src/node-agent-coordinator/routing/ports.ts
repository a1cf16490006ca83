import type {
  PageEventFamily,
  PageEvents,
  ServerAgentState,
} from '../../contracts/coordinator/pageEvents.ts';
import type { GatewayPauseState } from '../../contracts/coordinator/gatewayPause.ts';
import type { TailPage, TailRead } from '../../contracts/coordinator/tailPage.ts';
import type { Handle } from '../../foundation/clock.ts';
import type { ResolveConnection } from '../gateway/connection.ts';
import type { HostControl } from '../hostControl.ts';

/** The transcripts that live on the backend, as the routing sees them. */
export interface TranscriptTail {
  /** Whether the tail serves one Bot, or else all Bots in the box. */
  isActive(of?: { agentId: string }): boolean;
  openAgentTail(read: TailRead, signal?: AbortSignal): Promise<TailPage>;
  getAgentTranscriptTail(read: TailRead, signal?: AbortSignal): Promise<TailPage>;
  /** The gateway answered the same read; how far the two agree is reported. */
  noteSecondOpinion(read: TailRead, answers: { gateway: TailPage; server: TailPage }): void;
  noteMountedAgent(agent: { id: string }): void;
  noteTranscriptOpened(agent: { id: string; sessionId?: string }): void;
  noteBackendReturn(): void;
  noteNetworkReturn(): void;
  noteTeamChanged(): void;
  /** The roster names other Bots of the backend than before. */
  noteRequiredAgentsChanged(): void;
  dispose(): void;
}

export interface ConnectedWatch {
  streamId: string;
  /** The previous stream was dead for some time, though this one followed at once. */
  isAfterSilence?: boolean;
}

/** What the tail asks of the routing, and how it passes on what the backend's watch stream brings. */
export interface TailSurroundings {
  host: HostControl;
  log(line: string): void;
  /** The Bots whose transcripts only the backend has. */
  requiredAgents: ReadonlySet<string>;
  /** Posts an event in the pages' form, with its stamp. */
  postTranscript(event: Record<string, unknown>): void;
  /** Whether the tail answers for Bots in the box, too. */
  noteActive(isActive: boolean): void;
  noteWatchConnected(watch: ConnectedWatch): void;
  noteWatchDisconnected(watch: { streamId: string }): void;
  forwardState(state: ServerAgentState): void;
  /** Called after a turn on the backend, with the names of what it may have changed. */
  refresh(agentId: string, families: readonly string[]): void;
  /** For all that the pages take as it is: failed turns, titles, actions of the computer. */
  post<Family extends PageEventFamily>(family: Family, payload: PageEvents[Family]): void;
}

export type CreateTranscriptTail = (surroundings: TailSurroundings) => TranscriptTail;

export interface BoxAccess {
  resolveConnection: ResolveConnection;
  readMachineId(): Promise<string | undefined>;
}

/** Starts a worker that talks to the box beside the routing. It is disposed of while the gateway is paused. */
export type StartBoxWorker = (access: BoxAccess) => Handle;

/** Keeps the local execution daemon running. */
export interface DaemonSupervisor {
  start(): void;
  setPaused(state: GatewayPauseState): Promise<void>;
  /** The gateway answers again, perhaps from another box than before. */
  noteBoxConnected(): void;
  noteBackendReturn(): Promise<void>;
}
