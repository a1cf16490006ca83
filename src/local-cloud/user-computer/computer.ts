import type { MessageInitShape } from '@bufbuild/protobuf';
import type {
  OrvoBotUserComputerHello,
  OrvoBotUserComputerRequestFrameSchema,
  OrvoBotUserComputerResponseFrame,
} from '../../proto/duzaziru/v1/user_computer_pb.js';

export type RequestFrame = NonNullable<
  MessageInitShape<typeof OrvoBotUserComputerRequestFrameSchema>['frame']
>;
export type Answer = OrvoBotUserComputerResponseFrame['frame'];

/** A way to a user's computer: the backend's queue, or the box's socket. */
export interface ComputerLine {
  machineId: string;
  /** The daemon's greeting, which only the backend gets. */
  hello?: OrvoBotUserComputerHello | undefined;
  send(requestId: string, frame: RequestFrame): void;
  /** Who waits for which request. Null tells that the line is gone. */
  waiting: Map<string, (answer: Answer | null) => void>;
}

/** A prompt that names no computer means the only one there is. If there are several, none is guessed. */
export function lineTo<Line extends Pick<ComputerLine, 'machineId'>>(
  lines: readonly Line[],
  machineId: string | undefined,
): Line | undefined {
  const meant = machineId ?? lines[0]?.machineId;
  const isMeant = (line: Line) => line.machineId === meant;
  return machineId !== undefined || lines.every(isMeant) ? lines.findLast(isMeant) : undefined;
}

/** Switches that tests turn. To refuse the credential, set a fault on the watch. */
export interface ComputerHabits {
  /** What new credentials say. */
  isServerAuthoritative?: boolean;
  /** How many acknowledgements still get lost, so that their requests come again. Counts down. */
  lostAcknowledgements?: number;
  acceptsHalfOfBatch?: boolean;
  /** Retires approvals while their requests run: "now" at once, and "later" as soon as this is set to "now". */
  retiresApprovals?: 'later' | 'now';
  /** The most that users' teams let them choose. The app reads it when somebody signs in. */
  permissionCeiling?: 'never' | 'ask' | 'always';
  /** What the Bots of team members must always ask for, in addition to the members' own rules or in place of them. */
  teamRules?: { combine: 'adds' | 'replaces'; askFirst: readonly string[] };
}
