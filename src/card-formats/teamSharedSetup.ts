import { isKeyOf, isUnknownRecord } from '../foundation/validate/records.ts';

/** The slots that are asked about, each on a chip of its own, in this order. */
const SETUP_CHIP_KINDS = ['memories', 'plugins', 'skills', 'files', 'secrets', 'automations'] as const;

export type SetupChipKind = (typeof SETUP_CHIP_KINDS)[number];

/** One of the things that a Bot proposes to bring into a team. `setupProposals.ts` reads what it holds. */
export interface SetupSlot extends Readonly<Record<string, unknown>> {
  kind: string;
  /** Once answered, `applied` or `skipped`. With nothing to propose, `empty`; for memories, `done`. */
  status: string;
}

const FLAGS = ['unshared', 'superseded', 'setup', 'sequential', 'chained', 'convert'] as const;

type SetupFlags = Partial<Record<(typeof FLAGS)[number], boolean>> & {
  /** The slots that closing the set-up has settled, unasked. */
  settledOnClose?: readonly string[];
};

export type TeamSharedSetup = SetupFlags & {
  type: 'team-shared';
  status: string;
  slots: readonly SetupSlot[];
};

const SLOT_ORDER: readonly string[] = [...SETUP_CHIP_KINDS, 'description'];

const rankOf = ({ kind }: SetupSlot) =>
  SLOT_ORDER.includes(kind) ? SLOT_ORDER.indexOf(kind) : SLOT_ORDER.length;

export const teamSharedSetupOf = (slots: readonly SetupSlot[], flags: SetupFlags = {}): TeamSharedSetup => ({
  type: 'team-shared',
  status: slots.find(({ kind }) => kind === 'memories')?.status ?? 'done',
  slots: slots.toSorted((a, b) => rankOf(a) - rankOf(b)),
  ...Object.fromEntries(FLAGS.filter((flag) => flags[flag] === true).map((flag) => [flag, true])),
  ...(flags.settledOnClose && { settledOnClose: flags.settledOnClose }),
});

export const isSetupSlot = (value: unknown): value is SetupSlot =>
  isUnknownRecord(value) && typeof value.kind === 'string' && typeof value.status === 'string';

/**
 * Null for another event, and for one without a slot that can be read. Of two slots of the same kind, the first counts.
 */
export function readTeamSharedSetup(event: unknown): TeamSharedSetup | null {
  if (!isUnknownRecord(event) || event.type !== 'team-shared' || !Array.isArray(event.slots)) return null;
  const byKind = Map.groupBy(event.slots.filter(isSetupSlot), ({ kind }) => kind);
  if (byKind.size === 0) return null;
  const { settledOnClose } = event;
  return teamSharedSetupOf(
    [...byKind.values()].flatMap((slots) => slots.slice(0, 1)),
    {
      ...Object.fromEntries(FLAGS.map((flag) => [flag, event[flag] === true])),
      ...(Array.isArray(settledOnClose) && { settledOnClose: settledOnClose.map(String) }),
    },
  );
}

/** A `team-shared` event without slots has no card to show. */
export const isSetupEventHidden = (event: unknown): boolean => readTeamSharedSetup(event) === null;

const awaitingStatuses = {
  plugins: ['proposing', 'proposed'],
  skills: ['pending', 'proposed'],
  files: ['proposed'],
  secrets: ['proposed'],
  automations: ['proposed'],
  memories: ['sorting', 'proposed'],
  description: ['pending'],
};

const lacksAutomations = ({ kind, automations }: SetupSlot) =>
  kind === 'automations' && !(Array.isArray(automations) && automations.length > 0);

export function isSetupSlotAwaiting(slot: SetupSlot): boolean {
  const { kind, status } = slot;
  return (
    !lacksAutomations(slot) && isKeyOf(awaitingStatuses, kind) && awaitingStatuses[kind].includes(status)
  );
}

export const isSetupChipKind = (kind: string): kind is SetupChipKind =>
  SETUP_CHIP_KINDS.some((known) => known === kind);

export type SetupStep = SetupSlot & { kind: SetupChipKind };

/** Whether the slot gets a chip: one with nothing to propose is passed over. */
export const isSetupStep = (slot: SetupSlot): slot is SetupStep =>
  isSetupChipKind(slot.kind) &&
  !lacksAutomations(slot) &&
  !(slot.kind === 'skills' && slot.status === 'empty') &&
  !(slot.kind === 'memories' && slot.status === 'done');

export const slotOf = ({ slots }: TeamSharedSetup, kind: string): SetupSlot | undefined =>
  slots.find((slot) => slot.kind === kind);

export const isSetupReadOnly = ({ superseded, unshared }: TeamSharedSetup): boolean =>
  superseded === true || unshared === true;

/** The step that the Bot waits on. */
export const currentStepOf = (setup: TeamSharedSetup): SetupStep | undefined =>
  isSetupReadOnly(setup) ? undefined : setup.slots.filter(isSetupStep).find(isSetupSlotAwaiting);

/** The line named after a slot is said once that slot is answered, and leads to the next. */
export type SetupLineSuffix = 'opener' | 'bridge' | 'memories-none' | SetupChipKind;

export const SETUP_LINE_PREFIX = 'setup:';

export const setupLineId = (eventId: string, suffix: SetupLineSuffix | ''): string =>
  `${SETUP_LINE_PREFIX}${eventId}:${suffix}`;

/** Id of the chip's row, and of the question that it answers. */
export const setupChipId = (eventId: string, kind: SetupChipKind): string => `${eventId}#${kind}`;

export function parseSetupChipId(id: string): { entryId: string; kind: SetupChipKind } | null {
  const at = id.lastIndexOf('#');
  const kind = id.slice(at + 1);
  return at > 0 && isSetupChipKind(kind) ? { entryId: id.slice(0, at), kind } : null;
}

/** How many things came along. For a list that the slot proposed, `positions` says which. */
export interface SetupAnswer {
  count: number;
  positions: readonly number[];
}

const SETUP_ANSWER_NONE = 'none';

export const countAnswerOf = (count: number): string => (count > 0 ? `carried:${count}` : SETUP_ANSWER_NONE);

export const positionsAnswerOf = (positions: readonly number[], total: number): string =>
  positions.length > 0 ? `picked:${positions.join()}/${total}` : SETUP_ANSWER_NONE;

export function parseSetupAnswer(value: string): SetupAnswer | null {
  if (value === SETUP_ANSWER_NONE) return { count: 0, positions: [] };
  const [, count, picked] = /^(?:carried:(\d+)|picked:(\d+(?:,\d+)*)\/\d+)$/.exec(value) ?? [];
  if (count) return { count: Number(count), positions: [] };
  const positions = picked?.split(',').map(Number);
  return positions ? { count: positions.length, positions } : null;
}

export const answeredSlotOf = (slot: SetupSlot, answer: SetupAnswer): SetupSlot => ({
  ...slot,
  ...answer,
  status: answer.count > 0 ? 'applied' : 'skipped',
});
