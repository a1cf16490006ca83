import { expect, test } from 'vitest';
import { RosterOrder } from './rosterOrder.ts';

const at = (sequence: number, epoch = 'g1') => ({ replicaKey: 'agents', epoch, sequence });
const roster = (ordered?: object, rest = {}) => ({ agents: [], ...(ordered && { ordered }), ...rest });

test('only roster events that continue the known order are accepted', () => {
  const order = new RosterOrder();
  const steps: [check: 'checkSnapshot' | 'checkUpsert', event: unknown, verdict: string][] = [
    ['checkUpsert', { ordered: at(1) }, 'refused'],
    ['checkSnapshot', roster(at(7)), 'accepted'],
    ['checkUpsert', { ordered: at(8) }, 'accepted'],
    ['checkUpsert', { ordered: at(8) }, 'refused'],
    ['checkUpsert', { ordered: at(9, 'g2') }, 'refused'],
    ['checkSnapshot', roster(at(6)), 'refused'],
    ['checkSnapshot', roster(at(9), { coverage: { kind: 'some' } }), 'refused'],
    ['checkSnapshot', roster({ ...at(9), replicaKey: 'other' }), 'refused'],
    ['checkSnapshot', { ordered: at(9) }, 'refused'],
    ['checkUpsert', { ordered: at(11) }, 'gap'],
    ['checkUpsert', { ordered: at(12) }, 'accepted'],
    ['checkUpsert', {}, 'accepted'],
    ['checkSnapshot', roster(), 'accepted'],
    ['checkUpsert', { ordered: at(13) }, 'refused'],
  ];
  for (const [check, event, verdict] of steps) expect([event, order[check](event)]).toEqual([event, verdict]);
});
