import { expect, test } from 'vitest';
import { createReplica } from './replica.ts';

type Step = { snapshot: string; at: string; attemptId?: number } | { event: string } | 'reconnect';

/** Stamps are written as epoch and sequence, such as `a5`; an event appends its stamp to the value. */
function replay(...steps: Step[]) {
  const replica = createReplica<string, string>({
    replicaKey: 'k',
    expectedCoverageKind: 'all',
    initialValue: '',
    bufferLimit: 3,
    applyEvent: (value, delta) => `${value} ${delta}`,
  });
  for (const step of steps) {
    if (step === 'reconnect') replica.reconnect();
    else if ('event' in step) {
      const ordered = { replicaKey: 'k', epoch: step.event.charAt(0), sequence: Number(step.event.slice(1)) };
      replica.ingestEvent({ ordered, event: step.event });
    } else {
      const { snapshot: value, at, attemptId } = step;
      const throughSequence = Number(at.slice(1));
      const place = { replicaKey: 'k', epoch: at.charAt(0), throughSequence, coverage: { kind: 'all' } };
      replica.ingestSnapshot({ ...place, value, attemptId });
    }
  }
  return replica;
}

const events = (...stamps: string[]): Step[] => stamps.map((event) => ({ event }));
const start: Step = { snapshot: 'S', at: 'a4' };

const cases: [
  string,
  Step[],
  { status: string; value: string; acceptedSequence: number; resyncRequests: number },
][] = [
  [
    'applies the next events, each once',
    [start, ...events('a5', 'a5', 'a6', 'a4')],
    { status: 'synced', value: 'S a5 a6', acceptedSequence: 6, resyncRequests: 0 },
  ],
  [
    'asks once for a gap, and applies nothing beyond it',
    [start, ...events('a5', 'a7', 'a8')],
    { status: 'resyncing', value: 'S a5', acceptedSequence: 5, resyncRequests: 1 },
  ],
  [
    'puts the waiting events that the snapshot lacks on top of it',
    [start, ...events('a6', 'a7', 'a8'), { snapshot: 'T', at: 'a6', attemptId: 1 }, ...events('a9')],
    { status: 'synced', value: 'T a7 a8 a9', acceptedSequence: 9, resyncRequests: 1 },
  ],
  [
    'asks again when the snapshot does not reach the waiting events',
    [start, ...events('a8'), { snapshot: 'T', at: 'a5', attemptId: 1 }],
    { status: 'resyncing', value: 'T', acceptedSequence: 5, resyncRequests: 2 },
  ],
  [
    'asks again when more events came than it can keep',
    [start, ...events('a6', 'a7', 'a8', 'a9'), { snapshot: 'T', at: 'a5', attemptId: 1 }],
    { status: 'resyncing', value: 'T', acceptedSequence: 5, resyncRequests: 2 },
  ],
  [
    'goes over to a new epoch, and not back to the old one by a late read',
    [
      start,
      ...events('b1', 'b2'),
      { snapshot: 'T', at: 'b1', attemptId: 1 },
      { snapshot: 'S', at: 'a9', attemptId: 1 },
    ],
    { status: 'synced', value: 'T b2', acceptedSequence: 2, resyncRequests: 1 },
  ],
  [
    'drops a snapshot that is older than what it has',
    [start, ...events('a5', 'a6'), { snapshot: 'T', at: 'a5' }],
    { status: 'synced', value: 'S a5 a6', acceptedSequence: 6, resyncRequests: 0 },
  ],
  [
    'holds events back after a reconnect, until a snapshot comes',
    [start, 'reconnect', ...events('a5'), { snapshot: 'T', at: 'a4', attemptId: 1 }],
    { status: 'synced', value: 'T a5', acceptedSequence: 5, resyncRequests: 1 },
  ],
];

test.each(cases)('a replica %s', (_, steps, want) => expect(replay(...steps).view()).toMatchObject(want));

test('a gap is measured from the last event received, whether applied or not', () => {
  const replica = replay(start, 'reconnect', ...events('a5', 'a6'));
  const gaps = ['a6', 'a7', 'a8', 'b1'].map((stamp) =>
    replica.hasGapBefore({ replicaKey: 'k', epoch: stamp.charAt(0), sequence: Number(stamp.slice(1)) }),
  );
  expect(gaps).toEqual([false, false, true, true]);
});
