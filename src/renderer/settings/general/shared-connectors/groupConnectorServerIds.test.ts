import { expect, test } from 'vitest';
import { groupConnectorServerIds } from './groupConnectorServerIds.ts';

test('a connector’s servers are grouped without duplicates, leaving out those without a numeric id', () => {
  const rows = [
    { id: '12', name: 'Wiki' },
    { id: '9', name: 'calendar', pluginId: '1', pluginDisplayName: 'Office' },
    { id: '10', name: 'mail', pluginId: '1', pluginDisplayName: 'Office' },
    { id: '9', name: 'calendar', pluginId: '1', pluginDisplayName: 'Office' },
    { id: 'orvo:code', name: 'Code' },
  ];
  expect(groupConnectorServerIds(rows)).toEqual([
    { key: '1', name: 'Office', serverIds: ['10', '9'] },
    { key: 'Wiki', name: 'Wiki', serverIds: ['12'] },
  ]);
});
