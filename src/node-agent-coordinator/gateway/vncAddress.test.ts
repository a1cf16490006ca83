import { expect, test } from 'vitest';
import { copyValue } from '../../foundation/ports/crossingValue.ts';
import type { Value } from '../../foundation/ports/value.ts';
import { parseGatewayJson, rewriteBoxVncUrl } from './vncAddress.ts';

const proxy = {
  primaryUrl: 'https://box.example/vnc.html?hibernation_lower_bound_s=60',
  forkBaseUrl: 'https://fork.example',
  networkToken: 'net',
  forkPortToken: 'port',
};
const bounds = 'hibernation_lower_bound_s=60&hibernation_upper_bound_s=3600';

const cases: [what: string, address: string, rewritten: string][] = [
  ['the main desktop', 'http://localhost:6080/vnc.html', proxy.primaryUrl],
  [
    'a further desktop',
    'http://127.0.0.1:6081/vnc.html?token=t1',
    `https://fork.example/vnc.html?port_token=port&${bounds}&path=${encodeURIComponent(`websockify?token=t1&port_token=port&${bounds}`)}`,
  ],
  ['another host', 'http://example.com:6080/vnc.html', 'http://example.com:6080/vnc.html'],
  ['another port', 'http://localhost:80/vnc.html', 'http://localhost:80/vnc.html'],
  ['another page', 'http://localhost:6080/index.html', 'http://localhost:6080/index.html'],
];
test.each(cases)('rewrites, or keeps, the address of %s', (_, address, rewritten) => {
  const text = JSON.stringify({ status: [{ url: address }] });
  expect(parseGatewayJson(text, proxy)).toEqual({ status: [{ url: rewritten }] });
});

test('a token can not bring parameters of its own', () => {
  const address = `http://localhost:6081/vnc.html?token=${encodeURIComponent('t&host=evil.example')}`;
  const rewritten = new URL(rewriteBoxVncUrl(address, { ...proxy, forkPortToken: 'p&x=1' }));
  expect([...rewritten.searchParams.keys()]).toEqual([
    'port_token',
    'hibernation_lower_bound_s',
    'hibernation_upper_bound_s',
    'path',
  ]);
  const socket = new URLSearchParams(rewritten.searchParams.get('path')?.split('?')[1]);
  expect([socket.get('token'), socket.get('port_token'), socket.get('host')]).toEqual([
    't&host=evil.example',
    'p&x=1',
    null,
  ]);
});

test('deeply nested data of a Bot can be passed on to the pages', () => {
  const text = `{"entry":${'['.repeat(5000)}${']'.repeat(5000)}}`;
  expect(copyValue(parseGatewayJson(text, undefined) as Value)).toHaveProperty('entry');
});
