import { expect, test } from 'vitest';
import type { McpServerSummary } from '../../contracts/host/connectors.ts';
import { texts } from '../platform/messages/activeCatalog.ts';
import { connectionChoiceLabel, connectionChoicesOf } from './connectionChoices.ts';

const row = (serverIdentifier: string, change: object = {}) =>
  ({ id: 't', name: 'Tailscale', serverIdentifier, status: 'connected', ...change }) as McpServerSummary;
const own = row('tailnet');
const work = row('tailnet#work', { accountKey: 'work' });
const company = row('tailnet-of-company-tail1.ts.net', { id: 'c' });

const namesOf = (servers: McpServerSummary[], named = servers[0], namesOneRow = false) =>
  connectionChoicesOf({
    servers,
    named,
    namesOneRow,
    tailnets: [{ teamName: 'Harbour', magicDnsSuffix: 'TAIL1.ts.net' }] as never,
    personalLabel: 'Yours',
  })?.map(({ name }) => (typeof name === 'string' ? name : name.label));

test('a private network can be reached through the team or the user’s accounts, if there is a choice', () => {
  expect(namesOf([own])).toBeUndefined();
  expect(namesOf([row('mail'), company])).toBeUndefined();
  expect(namesOf([work])).toEqual(['work']);
  expect(namesOf([own, company, work])).toEqual(['Harbour', 'Yours', 'work']);
  expect(namesOf([own, company, row('tailnet-of-company-b.ts.net')], company, true)).toEqual([
    'Harbour',
    'Yours',
  ]);
});

test('a connection that isn’t allowed says why, and suggests another', () => {
  const failed = (reason: string, technicalDetail: string) => ({
    status: 'error',
    statusDetail: { kind: 'failed_to_load', reason, technicalDetail },
  });
  const servers = [own, { ...company, ...failed('tag_not_permitted', 'No tag.') } as McpServerSummary];
  const choices = connectionChoicesOf({
    servers,
    named: own,
    namesOneRow: false,
    tailnets: [],
    personalLabel: 'Yours',
  })!;
  const label = connectionChoiceLabel(texts.get(), { choice: choices[0]!, choices, isConnected: false });
  expect(label.held).toEqual({
    label: 'Not allowed here. Use Yours instead.',
    detail: 'No tag.',
    waits: false,
  });
});
