import { fromJsonSchema, McpServer } from '@modelcontextprotocol/server';
import { setTimeout as delay } from 'node:timers/promises';
import { APP_PAGE } from './appPage.ts';
import { JsonSchemaValidatorCache } from './schemaValidators.ts';

/** Shared, since over HTTP each request gets a server of its own. */
const jsonSchemaValidator = new JsonSchemaValidatorCache();

const text = { type: 'string' } as const;
const number = { type: 'number' } as const;
const record = <Names extends string>(
  properties: Record<Names, object>,
  required = Object.keys(properties),
) => fromJsonSchema<Record<Names, never>>({ type: 'object', properties, required }, jsonSchemaValidator);

const said = (words: string) => ({ content: [{ type: 'text' as const, text: words }] });
const reads = { readOnlyHint: true };

/** A green square. */
const PICTURE =
  'iVBORw0KGgoAAAANSUhEUgAAAAgAAAAICAIAAABLbSncAAAAEElEQVR42mNgmMmAFTEMLQkAYpwqAXQvUK4AAAAASUVORK5CYII=';

const APP_ADDRESS = 'ui://sample/counter';

const ISSUE_TITLES = ['Water the seedlings before sunrise', 'Mend the gate', 'Order more twine'];

/** One server for every road: as a command, over HTTP and over an event stream. */
export function createSampleServer(): McpServer {
  const server = new McpServer({ name: 'sample', version: '1.0.0' }, { jsonSchemaValidator });
  server.registerTool(
    'add',
    { description: 'Adds two numbers.', inputSchema: record({ a: number, b: number }), annotations: reads },
    ({ a, b }) => said(String(a + b)),
  );
  server.registerTool('fail', { description: 'Always fails.' }, () => ({
    ...said('This tool always fails.'),
    isError: true,
  }));
  server.registerTool(
    'slow',
    {
      description: 'Answers after so many seconds.',
      inputSchema: record({ seconds: { ...number, maximum: 60 } }),
    },
    async ({ seconds }) => {
      await delay(seconds * 1000);
      return said(`It took ${String(seconds)} seconds.`);
    },
  );
  server.registerTool('picture', { description: 'Draws a picture.', annotations: reads }, () => ({
    content: [{ type: 'image', data: PICTURE, mimeType: 'image/png' }],
  }));
  server.registerTool(
    'get_issue',
    {
      description: 'Reads an issue of a repository.',
      inputSchema: record({ owner: text, repo: text, issue_number: number }),
      annotations: reads,
    },
    ({ owner, repo, issue_number }) => {
      const title = ISSUE_TITLES[issue_number % ISSUE_TITLES.length];
      const url = `https://github.com/${String(owner)}/${String(repo)}/issues/${String(issue_number)}`;
      return said(JSON.stringify({ title, url }));
    },
  );
  server.registerTool(
    'count',
    { description: 'Counts one more.', inputSchema: record({ from: number }) },
    ({ from }) => ({ ...said(`That makes ${from + 1}.`), structuredContent: { total: from + 1 } }),
  );
  server.registerTool(
    'app',
    { description: 'Shows a small app.', _meta: { ui: { resourceUri: APP_ADDRESS } } },
    () => said('Here is a counter.'),
  );
  server.registerResource('Counter', APP_ADDRESS, { mimeType: 'text/html;profile=mcp-app' }, () => ({
    contents: [{ uri: APP_ADDRESS, mimeType: 'text/html;profile=mcp-app', text: APP_PAGE }],
  }));
  return server;
}
