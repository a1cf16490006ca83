import type { GatewayEvent } from '../../contracts/coordinator/gatewayWire.ts';
import type { EgressRoute } from '../egress/tunnelEnd.ts';
import type { EventDisturbance } from '../gateway/eventStream.ts';
import type { Habits } from '../parts.ts';
import type { LineDisturbance } from '../voice/speechService.ts';
import type { RecordedCall } from '../serving/callRecord.ts';
import type { CallFault } from '../serving/faults.ts';
import type { CloudTeam } from '../world/teams.ts';
import type { Entry } from '../world/transcript.ts';

/** What tests can do to the cloud and learn from it. Every argument and answer is plain JSON. */
export interface CloudControl {
  /** Approves a login in place of its page; the page need not be open. */
  approveLogin(login: { url: string; email?: string; teamId?: number }): Promise<void>;
  /** Sets the teams of the account that the login page offers first, unless another is named. */
  setTeams(of: { email?: string; teams: readonly CloudTeam[] }): Promise<void>;

  /** The calls so far, or those of one name. */
  calls(of?: { call: string }): Promise<RecordedCall[]>;
  /** Answers once so many calls of a name have come since the start. */
  waitForCalls(of: { call: string; count: number }): Promise<RecordedCall[]>;

  /** A Bot's conversation as the cloud has it, oldest first. Without a session, the default one. */
  entries(of: { email: string; agentId: string; sessionId?: string }): Promise<Entry[]>;

  /** Every token that apps have been given, to look for them where they shouldn't lie. */
  issuedTokens(): Promise<string[]>;

  setFault(fault: CallFault): Promise<void>;
  clearFaults(): Promise<void>;
  /** Takes the whole cloud off the network, or brings it back. */
  setReachable(of: { isReachable: boolean }): Promise<void>;

  /** Sends an event on every open event stream. */
  sendEvent(event: GatewayEvent): Promise<void>;
  /** Disturbs the next event of a channel ("transcript" when left out). */
  disturbNextEvent(event: { disturbance: EventDisturbance; channel?: string }): Promise<void>;
  /** "silence" leaves the streams open; "restart" also gives the gateway new epochs. */
  cutEventStreams(by: { kind: 'drop' | 'silence' | 'restart' }): Promise<void>;

  endWatchStreams(): Promise<void>;
  /** Sends again every row that the open watch streams have asked for. */
  repeatWatchedRows(): Promise<void>;

  /** Puts the box to sleep until an ensure wakes it. */
  sleepBox(): Promise<void>;
  /** Which way the traffic of an account's box goes. */
  egressRoute(of: { email?: string }): Promise<EgressRoute>;
  /** Every text on the box's main desktop. The caret is a "|" at the end of one. */
  readScreen(of: { email?: string }): Promise<string[]>;
  /** "freeze" leaves the desktops' connections open and silent. After "drop" their pages connect again. */
  disturbScreens(by: { kind: 'drop' | 'freeze' }): Promise<void>;
  /** What the caller says on a voice call, one line with each stretch of sound. See `voice/README.md`. */
  scriptCaller(of: { email?: string; lines: readonly string[] }): Promise<void>;
  /** Answers how many lines of voice calls it disturbed. */
  disturbCalls(by: { email?: string; kind: LineDisturbance }): Promise<number>;
  setHabits(habits: Partial<Habits>): Promise<void>;
}
