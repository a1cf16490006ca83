import { expect, test } from 'vitest';
import { withoutServer, withServers } from './configEdits.ts';

const stored = {
  servers: {
    Notes: { url: 'https://notes.example/mcp', headers: { key: 'abc' }, auth: { CLIENT_ID: 'id' } },
    tool: { command: 'npx', args: ['notes'], env: { KEY: 'abc' } },
    later: { kind: 'of a later build' },
  },
  idsByName: { Notes: 1, tool: 2 },
};

test('a server replaces its namesake, and keeps its secrets only for the same origin or command', () => {
  const replaced = (name: string, config: { url: string } | { command: string; args?: string[] }) =>
    withServers(stored, { [name]: config }, 'replace');

  const moved = replaced('notes', { url: 'https://notes.example/v2' });
  expect(Object.keys(moved.servers)).toEqual(['tool', 'later', 'notes']);
  expect(moved.servers.notes).toEqual({ ...stored.servers.Notes, url: 'https://notes.example/v2' });
  expect(moved.idsByName).toEqual({ tool: 2, notes: 1 });

  for (const url of [
    'https://notes.example:8443/mcp',
    'http://notes.example/mcp',
    'https://evil.example/mcp',
  ])
    expect(replaced('notes', { url }).servers.notes).toEqual({ url });
  for (const other of [
    { command: 'other', args: ['notes'] },
    { command: 'npx', args: ['other'] },
  ])
    expect(replaced('tool', other).servers.tool).toEqual(other);
  expect(replaced('tool', { command: 'npx', args: ['notes'] }).servers.tool).toEqual(stored.servers.tool);
  expect(() => withServers(stored, { ' NOTES': { command: 'x' } }, 'refuse')).toThrow('already exists');
});

test('only the server with that id is removed', () => {
  expect(withoutServer(stored, '2')).toEqual({
    servers: { Notes: stored.servers.Notes, later: stored.servers.later },
    idsByName: { Notes: 1 },
  });
  expect(withoutServer(stored, '3')).toBeNull();
});
