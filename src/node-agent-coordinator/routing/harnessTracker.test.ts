import { expect, test } from 'vitest';
import { AgentHarnessTracker } from './harnessTracker.ts';

const box = { id: 'box' };
const server = { id: 'server', harness: 'temporal' };
const odd = { id: 'odd', harness: 'lunar' };

type Event = Record<string, unknown>;
const cases: [what: string, roster: object[], event: Event, shown: Event | null][] = [
  ['an event of a box Bot', [box, server], { agentId: 'box' }, { agentId: 'box' }],
  ["an event of the backend's Bot", [box, server], { agentId: 'server' }, null],
  ['an event of a Bot of unknown kind', [box, odd], { agentId: 'odd' }, null],
  ['an event without a Bot, among box Bots', [box], { type: 'cleared' }, { type: 'cleared' }],
  ['an event without a Bot, among others', [box, server], {}, { agentId: 'box' }],
  ['an event of a Bot without a name', [box], { agentId: '' }, null],
  [
    'a snapshot',
    [box, server],
    { type: 'snapshot', activeAgentId: 'box' },
    { type: 'snapshot', activeAgentId: 'box' },
  ],
];
test.each(cases)('whether the gateway’s transcript shows %s', (_, roster, event, shown) => {
  const tracker = new AgentHarnessTracker();
  tracker.noteRoster(roster);
  tracker.noteGatewaySession({ activeAgentId: 'box' });
  expect(tracker.gatewayTranscript(event, { legacyServerActive: false })).toEqual(shown);
  expect(tracker.gatewayTranscript(event, { legacyServerActive: true })).toBeNull();
});

test('a Bot that moves to the backend leaves stale routines in the box, and is still followed if the box lacks it', () => {
  const tracker = new AgentHarnessTracker();
  tracker.noteBoxAutomationRows('server');
  expect(tracker.noteRoster([box, server, { id: 'a/b', harness: 'temporal' }])).toEqual({
    addedTemporal: true,
    staleBoxAutomations: ['server'],
    unlisted: [],
  });
  // An update may leave the harness out.
  expect(tracker.noteRoster([{ id: 'server' }])).toMatchObject({ addedTemporal: false });
  expect(tracker.noteRoster([], { isWhole: true })).toMatchObject({ unlisted: ['server'] });
  expect([...tracker.requiredAgents]).toEqual(['server']);
  expect(tracker.harnessOf('box')).toBeUndefined();
});

test('a teammate’s Bot outlives the rosters of the box, which never list it', () => {
  const tracker = new AgentHarnessTracker();
  tracker.noteRoster([{ ...server, viewerIsOwner: false }]);
  tracker.noteRoster([box], { isWhole: true });
  expect([...tracker.requiredAgents]).toEqual(['server']);
});
