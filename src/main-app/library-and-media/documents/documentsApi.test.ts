import { Code, ConnectError } from '@connectrpc/connect';
import { beforeEach, expect, test } from 'vitest';
import { DOCUMENT_NOT_FOUND } from '../../../contracts/host/library.ts';
import type { BotClientDeps } from '../../bot-services/clients/botClient.ts';
import { createDocumentsApi } from './documentsApi.ts';

const locator = { storeId: 'store', documentId: 'plan' };
const owner = { visibility: 1, canShareToTeam: true };

let stored: string;
let failure: ConnectError | null;
let calls: string[];
/** A read that has found the text waits for this. */
let line: Promise<void> | null;

/** The backend's store with one document in it, which a group chat shows too. */
const service = {
  async readAgentStoreFile({ relativePath }: { relativePath: string }) {
    calls.push(relativePath);
    if (failure) throw failure;
    const content = stored;
    await line;
    return { content, documentOwnerView: owner };
  },
  async writeAgentStoreDocument({ source }: { source: string }) {
    if (failure) throw failure;
    stored = source;
    return { title: 'Plan' };
  },
  readOrvoBotGroupChatDocument: async () => ({ content: 'As the chat shows it', assets: [] }),
};
const api = createDocumentsApi({
  access: {} as BotClientDeps['access'],
  createService: (() => service) as unknown as NonNullable<BotClientDeps['createService']>,
});

beforeEach(() => {
  stored = '# Plan\n\nOne\n';
  failure = null;
  calls = [];
  line = null;
});

test('one read gives a page both the text and its right to edit it', async () => {
  const [document, right] = await Promise.all([api.getDocument(locator), api.getDocumentEditRight(locator)]);
  expect(document).toMatchObject({ title: 'Plan', share: { visibility: 'private', canShareToTeam: true } });
  expect(right).toEqual({ canEdit: true });
  expect(calls).toEqual(['documents/plan/document.md']);
});

test('a save never replaces what somebody else has written', async () => {
  const { revision } = await api.getDocument(locator);
  expect(await api.saveDocument(locator, 'Mine', revision)).toMatchObject({ kind: 'saved' });
  // The answer may have been lost, and the page saves the same again.
  expect(await api.saveDocument(locator, 'Mine', revision)).toMatchObject({ kind: 'saved' });
  stored = 'Theirs';
  const [late, later] = await Promise.all([
    api.saveDocument(locator, 'Mine too', revision),
    api.saveDocument(locator, 'Mine three', revision),
  ]);
  expect([late, later]).toMatchObject([
    { kind: 'changed', current: { source: 'Theirs' } },
    { kind: 'changed' },
  ]);
  expect(stored).toBe('Theirs');
});

test('a document that is opened while it is saved twice shows what was saved last', async () => {
  let { revision } = await api.getDocument(locator);
  let answer = Promise.withResolvers<void>();
  line = answer.promise;
  const opened = api.getDocument(locator);
  for (const source of ['Mine', 'Mine, too']) {
    line = null;
    ({ revision } = (await api.saveDocument(locator, source, revision)) as { revision: string });
    const { resolve } = answer;
    answer = Promise.withResolvers();
    line = answer.promise;
    calls = [];
    resolve();
    await expect.poll(() => calls.length).toBe(1);
  }
  answer.resolve();
  expect((await opened).source).toBe('Mine, too');
});

test('a document that changes while it is read is read again for the next request', async () => {
  const { promise, resolve } = Promise.withResolvers<void>();
  line = promise;
  const first = api.getDocument(locator);
  await expect.poll(() => calls.length).toBe(1);
  stored = 'Theirs';
  const second = api.getDocument(locator);
  resolve();
  expect([(await first).source, (await second).source]).toEqual(['# Plan\n\nOne\n', 'Theirs']);
});

test('members of a group chat read what the store hides from them', async () => {
  failure = new ConnectError('No.', Code.PermissionDenied);
  expect(await api.getDocument(locator, 'chat')).toMatchObject({
    source: 'As the chat shows it',
    share: null,
  });
  await expect(api.getDocument(locator)).rejects.toMatchObject({ code: DOCUMENT_NOT_FOUND });
  await expect(api.saveDocument(locator, '', '')).rejects.toMatchObject({ code: 'document/edit-refused' });
});
