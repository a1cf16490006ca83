import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { DocumentShare } from '../../../contracts/host/library.ts';
import { realClock } from '../../../foundation/clock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { type DocumentLoad, useDocumentLoad } from './useDocumentLoad.ts';

const locator = { storeId: 'store', documentId: 'garden' };
const shareOf = (visibility: DocumentShare['visibility']): DocumentShare => ({
  visibility,
  canShareToTeam: true,
  canSharePublic: true,
  pageUrl: null,
});

test('sharing changed while a document loads is shown until the next load', async () => {
  const host = createTestHost();
  const answers: PromiseWithResolvers<object>[] = [];
  host.handlers.getDocument = () => {
    const answer = Promise.withResolvers<object>();
    answers.push(answer);
    return answer.promise;
  };
  const { client } = await openTestClient(host, realClock);
  const shown: { document?: DocumentLoad } = {};
  function Probe() {
    const document = useDocumentLoad(locator);
    shown.document = document;
    return null;
  }
  await mount(
    <TambClientProvider client={client}>
      <Probe />
    </TambClientProvider>,
  );
  const read = async (visibility: DocumentShare['visibility'], meanwhile?: DocumentShare) => {
    const count = answers.length;
    await act(async () => {
      shown.document!.request();
      const answer = await vi.waitUntil(() => answers[count]);
      if (meanwhile) shown.document!.noteShareChanged(meanwhile);
      answer.resolve({ locator, title: '', source: '', revision: '1', share: shareOf(visibility) });
    });
    return vi.waitUntil(() => {
      const { load } = shown.document!;
      return load.kind === 'ready' && load.share?.visibility;
    });
  };
  expect(await read('private', shareOf('team'))).toBe('team');
  expect(await read('private')).toBe('private');
});
