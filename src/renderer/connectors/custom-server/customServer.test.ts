import { expect, test } from 'vitest';
import { isCommandServer } from '../../../foundation/mcp/mcpConfig.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { type CustomServer, CustomServerProblem, parseCustomServerJson } from './customServer.ts';
import { fieldsOf, serverOf } from './serverFields.ts';
import { problemOf } from './serverProblems.ts';

const { say } = texts.get();
const url = 'https://notes.example/mcp';

function codeOf(json: string) {
  try {
    parseCustomServerJson(json);
    return 'read';
  } catch (error) {
    return error instanceof CustomServerProblem ? error.code : error;
  }
}

test.for<[json: string, code: string]>([
  [`{"notes":{"url":"${url}"}}`, 'read'],
  [`{"mcpServers":{"notes":{"command":"notes"}}}`, 'read'],
  ['{"notes":', 'invalid_json'],
  ['"notes"', 'not_an_object'],
  ['null', 'not_an_object'],
  ['{}', 'no_server'],
  ['{"mcpServers":{}}', 'no_server'],
  ['{"mcpServers":{"a":{"command":"a"},"b":{"command":"b"}}}', 'many_servers'],
  ['{"mcpServers":"notes"}', 'invalid_server'],
  [`{"notes":{"type":"streamable-http","url":"${url}"}}`, 'unknown_type'],
  [`{"servers":{"notes":{"url":"${url}"}}}`, 'unknown_wrapper'],
  ['{"notes":{"adress":"https://notes.example"}}', 'invalid_server'],
])('reading the server JSON %s: %s', ([json, code]) => expect(codeOf(json)).toBe(code));

test('empty fields are left out of a server’s settings, and its address is normalized', () => {
  expect(
    parseCustomServerJson('{" notes ":{"command":" notes ","args":["  "],"env":{" ":"1"},"cwd":"/srv"}}'),
  ).toEqual({
    name: 'notes',
    config: { command: 'notes', cwd: '/srv' },
  });
  const remote = {
    url: ' https://notes.example ',
    headers: { ' X-Key ': ' 1 ', b: '' },
    auth: { CLIENT_ID: ' ' },
  };
  expect(parseCustomServerJson(JSON.stringify({ notes: remote })).config).toEqual({
    url: 'https://notes.example/',
    headers: { 'X-Key': '1' },
  });
});

test.for<[server: Partial<CustomServer>, field: string | undefined]>([
  [{}, undefined],
  [{ name: ' ' }, 'name'],
  [{ name: 'SHELVES' }, 'name'],
  [{ name: 'a/b' }, 'name'],
  [{ config: { url: `${url}?of=a|b` } }, undefined],
  [{ config: { url: 'https://ada:secret@notes.example' } }, 'transport'],
  [{ name: ' ', config: { url: ' ' } }, 'transport'],
  [{ config: { command: ' ' } }, 'transport'],
  [{ config: { url: 'http://notes.example' } }, 'transport'],
  [{ config: { url: 'notes.example' } }, 'transport'],
  [{ config: { url: 'http://localhost:3000' } }, undefined],
  [{ config: { url, auth: { CLIENT_ID: ' ', CLIENT_SECRET: 'x' } } }, 'signInApp'],
  [{ config: { url, auth: { CLIENT_ID: ' ', CLIENT_SECRET: ' ' } } }, undefined],
])('the first wrong field of %j: %s', ([server, field]) => {
  const typed = { name: 'notes', config: { url }, ...server };
  expect(problemOf(say, typed, { existingServerNames: ['Shelves'] })?.field).toBe(field);
});

test('a stored secret goes to no other address', () => {
  const stored = { name: 'notes', config: { url, headers: { 'X-Key': 'secret' } } };
  const moved = (to: string, key = 'secret') =>
    problemOf(
      say,
      { name: 'notes', config: { url: to, headers: { 'X-Key': key } } },
      { existingServerNames: [], stored },
    )?.field;
  expect([
    moved('https://notes.example/v2'),
    moved('https://notes.example.evil.example/mcp'),
    moved('https://other.example/mcp', 'typed anew'),
  ]).toEqual([undefined, 'pairs', undefined]);
});

test('switching a server’s kind drops the other kind’s values, and JSON-only settings are kept', () => {
  const json = `{"notes":{"url":"${url}","headers":{"X-Key":"secret"},"placement":"client"}}`;
  const fields = fieldsOf(parseCustomServerJson(json));
  expect(serverOf(fields).config).toMatchObject({ url, headers: { 'X-Key': 'secret' }, placement: 'client' });
  const { config } = serverOf({ ...fields, kind: 'command', command: 'notes' });
  expect([isCommandServer(config), JSON.stringify(config)]).toEqual([
    true,
    expect.not.stringContaining('secret'),
  ]);
});
