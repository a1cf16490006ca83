import { expect, test, vi } from 'vitest';
import { type DestinationRules, resolveEgressDestination } from './destination.ts';
import { loosensEgressPolicy, tightenEgressPolicy, UNRESTRICTED_POLICY } from './egressPolicy.ts';
import { PrivateDestinations } from './privateDestinations.ts';

const names: Record<string, string[]> = {
  'both.example': ['10.0.0.1', '8.8.8.8'],
  'rebound.example': ['127.0.0.1'],
  'wiki.corp.example': ['10.1.0.5'],
  'evilcorp.example': ['10.1.0.5'],
  'a.listed.example': ['8.8.8.8'],
  'inside.listed.example': ['10.0.0.1'],
  'db.example': ['8.8.8.8', '9.9.9.9'],
};
const { destinations } = PrivateDestinations.parse([
  { cidrs: ['10.1.0.0/16'], hosts: ['*.corp.example'] },
  { cidrs: ['192.168.7.0/24', 'fd00:1::/32'] },
  { cidrs: ['172.16.0.0/12'], hosts: ['not a host'] },
]);

async function decide(host: string, port: number, rules: Partial<DestinationRules> = {}) {
  const decision = await resolveEgressDestination(
    { host, port },
    {
      policy: UNRESTRICTED_POLICY,
      allowPrivate: false,
      readPrivateDestinations: () => destinations,
      lookupHost: async (name) =>
        (names[name.toLowerCase().replace(/\.$/, '')] ?? []).map((address) => ({ address })),
      onResolveFailure() {},
      ...rules,
    },
  );
  if (decision.kind === 'address') return decision.address;
  return decision.kind === 'refused' ? decision.refusal : decision.kind;
}

const rows = (outcome: string, hosts: string) => hosts.split(' ').map((host) => [host, outcome] as const);

test.each<readonly [string, string]>([
  ...rows(
    'forbidden',
    '127.0.0.1 0.0.0.0 169.254.169.254 224.0.0.1 :: ::1 0:0:0:0:0:0:0:1 fe80::1 2606:4700::1%eth0',
  ),
  ...rows('forbidden', '::FFFF:7f00:1 ::127.0.0.1 64:ff9b::a9fe:a9fe 2002:7f00:1:: 2001::1 rebound.example'),
  ...rows(
    'not_allowlisted',
    '10.0.0.1 ::ffff:10.0.0.1 ::ffff:0:a00:1 64:ff9b::a00:1 2002:a00:1:: 100.64.0.1 fd00:2::1',
  ),
  ...rows('not_allowlisted', '10.1.0.5 evilcorp.example 172.16.0.1'),
  ...['8.8.8.8', '64:ff9b::808:808', '2606:4700::1', '::ffff:192.168.7.9', 'FD00:1::9'].map(
    (one) => [one, one] as const,
  ),
  ['both.example', '8.8.8.8'],
  ['Wiki.Corp.Example.', '10.1.0.5'],
  ['nowhere.example', 'unresolvable'],
])('%s: %s', async (host, outcome) => expect(await decide(host, 443)).toBe(outcome));

const restricted = (allowedDomains: string[], ...cidrs: string[]) => ({
  restricted: true,
  allowedDomains,
  allowedTcpDestinations: cidrs.map((cidr) => ({ cidr, port: 5432 })),
});

test.each([
  ['a.listed.example', 443, '8.8.8.8'],
  ['inside.listed.example', 443, 'not_allowlisted'],
  ['8.8.8.8', 443, 'unlisted'],
  ['db.example', 5432, '9.9.9.9'],
  ['db.example', 22, 'unlisted'],
  ['10.0.0.1', 5432, 'not_allowlisted'],
  ['wiki.corp.example', 80, '10.1.0.5'],
])('under a restricted policy, %s:%d gives %s', async (host, port, outcome) => {
  const policy = restricted(['*.listed.example'], '9.9.9.0/24', '10.0.0.0/8');
  expect(await decide(host, port, { policy })).toBe(outcome);
});

test('pending rules, IPv4 only and a failing resolver each refuse in their own way', async () => {
  const pending = PrivateDestinations.union(destinations, PrivateDestinations.PENDING);
  expect(await decide('10.0.0.1', 80, { readPrivateDestinations: () => pending })).toBe('policy_pending');
  expect(await decide('2606:4700::1', 80, { family: 4 })).toBe('unresolvable');
  const onResolveFailure = vi.fn();
  for (const code of ['ENOTFOUND', 'EAI_AGAIN']) {
    const lookupHost = () => Promise.reject({ code });
    expect(await decide('a.example', 80, { lookupHost, onResolveFailure })).toBe('unresolvable');
  }
  expect(onResolveFailure.mock.calls).toEqual([[{ code: 'EAI_AGAIN' }]]);
});

test('a grant must be a valid address or subnet within a private range', () => {
  const bad = [
    '10.0.0.0/4',
    '::ffff:10.0.0.0/104',
    '127.0.0.0/8',
    '8.8.8.8',
    '10.1.2.3/8',
    '10.0.0.0/',
    '10.0.0.0/33',
  ];
  const { rejected } = PrivateDestinations.parse([{ cidrs: [' 10.0.0.1 ', ...bad] }, 7]);
  expect(rejected).toEqual([...bad, '7']);
});

test('tightening keeps only what both policies allow', () => {
  const current = restricted(['a.example', '*.b.example'], '9.9.9.0/24');
  const next = restricted(['x.b.example', 'c.example'], '9.9.0.0/16');
  const tightened = tightenEgressPolicy(current, next);
  expect(tightened).toEqual(restricted(['x.b.example'], '9.9.9.0/24'));
  const loosens = [next, UNRESTRICTED_POLICY, tightened].map((one) => loosensEgressPolicy(current, one));
  expect(loosens).toEqual([true, true, false]);
});
