export interface PlanSelection {
  skuId: string;
  pricingId: string;
  quantity: number;
}

/** What a plan costs, and what it grants. */
export interface SkuPricing {
  grants?: readonly unknown[];
  [field: string]: unknown;
}

export interface ScheduledChange extends PlanSelection {
  effectiveAt: number;
  skuPricing?: SkuPricing;
}

export interface SubscriptionRow {
  subscriptionId: string;
  /** "ACTIVE", "EXPIRING", "GRACE", "TERMINATED" and others. */
  status: string;
  items: readonly (PlanSelection & { skuPricing?: SkuPricing })[];
  components: readonly unknown[];
  catalogVersion: string;
  billingPlatform: string;
  startsAt: number;
  expiresAt?: number;
  nextRecurringAt?: number;
  scheduledChange?: ScheduledChange;
  supersededBySubscriptionId?: string;
  supersedesSubscriptionId?: string;
  terminatedReason?: string;
}

/** What a cancellation and its reversal have to put back. */
interface Undone {
  pendingReplacementId?: string | undefined;
  cancelledScheduledChange?: ScheduledChange | undefined;
}
export interface Cancellation extends Undone {
  effectiveAt: number;
  /** It ended at once. */
  ended: boolean;
}

/** The reads, by their hash, whose answers show the change by now. */
interface Awaited {
  caughtUp: ReadonlySet<string>;
}
export interface Reinstatement extends Undone, Awaited {
  renewsAt: number;
}
export interface PlannedChange extends Awaited {
  change: ScheduledChange;
  /** Shown while an answer lacks the subscription. */
  heldRow: SubscriptionRow | undefined;
}
export interface PlanSwitch extends Awaited {
  successor: SubscriptionRow;
  supersededIds: readonly string[];
}

/** Changes made here that the service may not show yet; all by subscription id. */
export interface SubscriptionChanges {
  cancellations: ReadonlyMap<string, Cancellation>;
  reinstatements: ReadonlyMap<string, Reinstatement>;
  plannedChanges: ReadonlyMap<string, PlannedChange>;
  /** By the id of the new subscription. */
  switches: ReadonlyMap<string, PlanSwitch>;
  switchedAwayIds: ReadonlySet<string>;
}

export const noChanges: SubscriptionChanges = {
  cancellations: new Map(),
  reinstatements: new Map(),
  plannedChanges: new Map(),
  switches: new Map(),
  switchedAwayIds: new Set(),
};

type Rows = readonly SubscriptionRow[];

const isSamePlan = (a: Partial<PlanSelection> | undefined, b: PlanSelection | undefined): boolean =>
  a !== undefined && b !== undefined && a.pricingId === b.pricingId && a.quantity === b.quantity;

function without<Field extends keyof SubscriptionRow>(
  row: SubscriptionRow,
  ...fields: Field[]
): SubscriptionRow {
  const left = { ...row };
  for (const field of fields) delete left[field];
  return left;
}

/** What the user sees: the service's answer, with what was changed since. */
export function shownRows(answer: Rows, changes: SubscriptionChanges): Rows {
  const { cancellations, reinstatements, plannedChanges, switches, switchedAwayIds } = changes;
  const present = new Set(answer.map(({ subscriptionId }) => subscriptionId));
  const isSuperseded = ({ subscriptionId, status }: SubscriptionRow) =>
    status !== 'TERMINATED' &&
    [...switches.values()].some(({ supersededIds }) => supersededIds.includes(subscriptionId));
  const held = [...plannedChanges.values()].flatMap(({ heldRow }) => heldRow ?? []);
  const successors = [...switches.values()].map(({ successor }) => successor);
  const missing = [...held, ...successors].filter(({ subscriptionId }) => !present.has(subscriptionId));
  return [...answer, ...missing]
    .filter((row) => row.status === 'TERMINATED' || !switchedAwayIds.has(row.subscriptionId))
    .filter((row) => !isSuperseded(row))
    .map((row) => cancelledRow(row, cancellations.get(row.subscriptionId)))
    .map((row) => reinstatedRow(row, reinstatements.get(row.subscriptionId)))
    .map((row) => {
      const planned = plannedChanges.get(row.subscriptionId);
      return planned && row.status !== 'TERMINATED' ? { ...row, scheduledChange: planned.change } : row;
    });
}

function cancelledRow(row: SubscriptionRow, cancellation: Cancellation | undefined): SubscriptionRow {
  if (!cancellation || row.status === 'TERMINATED') return row;
  const plain = without(row, 'scheduledChange', 'supersededBySubscriptionId');
  const expiresAt = cancellation.effectiveAt;
  if (cancellation.ended)
    return {
      ...without(plain, 'nextRecurringAt'),
      status: 'TERMINATED',
      terminatedReason: 'VOLUNTARY',
      expiresAt,
    };
  const isEnding = (row.status === 'GRACE' || row.status === 'EXPIRING') && row.expiresAt !== undefined;
  return isEnding
    ? { ...plain, expiresAt }
    : { ...without(plain, 'nextRecurringAt'), status: 'EXPIRING', expiresAt };
}

function reinstatedRow(row: SubscriptionRow, reinstatement: Reinstatement | undefined): SubscriptionRow {
  if (!reinstatement || row.status === 'TERMINATED') return row;
  const { pendingReplacementId, cancelledScheduledChange, renewsAt } = reinstatement;
  let shown = without(row, 'expiresAt');
  if (pendingReplacementId !== undefined && row.supersededBySubscriptionId === pendingReplacementId)
    shown = without(shown, 'supersededBySubscriptionId');
  if (isSamePlan(row.scheduledChange, cancelledScheduledChange)) shown = without(shown, 'scheduledChange');
  return row.status === 'EXPIRING' ? { ...shown, status: 'ACTIVE', nextRecurringAt: renewsAt } : shown;
}

const find = (rows: Rows, id: string) => rows.find(({ subscriptionId }) => subscriptionId === id);

const showsSwitch = (rows: Rows, { successor, supersededIds }: PlanSwitch): boolean =>
  find(rows, successor.subscriptionId) !== undefined && !supersededIds.some((id) => find(rows, id));

function showsPlannedChange(
  rows: Rows,
  id: string,
  { change }: PlannedChange,
  isReinstated: boolean,
): boolean {
  const row = find(rows, id);
  if (!row) return rows.length > 0;
  const [item] = row.items;
  return (
    row.status === 'TERMINATED' ||
    (row.status === 'EXPIRING' && !isReinstated) ||
    row.supersededBySubscriptionId !== undefined ||
    isSamePlan(row.scheduledChange, change) ||
    (row.items.length === 1 && item?.pricingId === change.pricingId)
  );
}

function showsReinstatement(rows: Rows, id: string, reinstatement: Reinstatement): boolean {
  const row = find(rows, id);
  if (!row) return rows.length > 0;
  if (row.status === 'TERMINATED') return true;
  const { pendingReplacementId: replacement, cancelledScheduledChange: cancelled } = reinstatement;
  return (
    row.status !== 'EXPIRING' &&
    row.expiresAt === undefined &&
    (replacement === undefined || row.supersededBySubscriptionId !== replacement) &&
    !isSamePlan(row.scheduledChange, cancelled)
  );
}

/** The changes that some read still has to catch up with, after an answer of one of them. */
export function changesAfter(
  changes: SubscriptionChanges,
  { hash, rows, allHashes }: { hash: string; rows: Rows; allHashes: readonly string[] },
): SubscriptionChanges {
  const noteIn = <Change extends Awaited>(
    all: ReadonlyMap<string, Change>,
    isShown: (id: string, change: Change) => boolean,
  ): ReadonlyMap<string, Change> =>
    new Map(
      [...all].flatMap(([id, change]): [string, Change][] => {
        const caughtUp = isShown(id, change) ? new Set([...change.caughtUp, hash]) : change.caughtUp;
        return allHashes.every((one) => caughtUp.has(one)) ? [] : [[id, { ...change, caughtUp }]];
      }),
    );
  return {
    ...changes,
    // The answer still names the replacement here, but no longer once the cancellation has gone through.
    cancellations: new Map(
      [...changes.cancellations].map(([id, cancellation]) => [
        id,
        {
          ...cancellation,
          pendingReplacementId:
            cancellation.pendingReplacementId ?? find(rows, id)?.supersededBySubscriptionId,
        },
      ]),
    ),
    reinstatements: noteIn(changes.reinstatements, (id, one) => showsReinstatement(rows, id, one)),
    plannedChanges: noteIn(changes.plannedChanges, (id, one) =>
      showsPlannedChange(rows, id, one, changes.reinstatements.has(id)),
    ),
    switches: noteIn(changes.switches, (_, one) => showsSwitch(rows, one)),
  };
}
