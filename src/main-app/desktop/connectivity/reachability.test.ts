import { expect, test } from 'vitest';
import { classifyReachability, type ReachabilityAnswer } from './reachability.ts';

const response = (status: number, headers = {}, body = ''): ReachabilityAnswer => ({
  kind: 'response',
  status,
  headers,
  body,
});
test.each([
  [response(403, {}, '{"error":"Region_Unsupported"}'), 'region region_refusal'],
  [response(403), undefined],
  [response(407, { 'content-type': 'text/html' }), undefined],
  [response(200, { 'Content-Type': 'text/HTML; charset=utf-8' }), 'gateway foreign_response'],
  [response(302, { 'X-Tamb-Gateway': '1' }), undefined],
  [response(302), 'gateway foreign_response'],
  [{ kind: 'error', error: 'net::ERR_NAME_NOT_RESOLVED' }, 'unreachable dns'],
  [{ kind: 'error', error: 'constructor' }, undefined],
  [{ kind: 'unreadable_error' }, 'unknown unreadable_error'],
  [{ kind: 'timeout' }, undefined],
] satisfies [ReachabilityAnswer, string | undefined][])('the answer %o counts as %s', (answer, expected) => {
  const finding = classifyReachability(answer);
  expect(finding && `${finding.reason} ${finding.signal}`).toBe(expected);
});
