import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { realClock } from '../../../../foundation/clock.ts';
import { ToastProvider } from '../../../client/notices/Toasts.tsx';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { useUploads } from './useUploads.ts';

test('a file that a teammate has uploaded since the list was read isn’t replaced without a question', async () => {
  const host = createTestHost();
  const files: object[] = [];
  const upload = vi.fn();
  Object.assign(host.handlers, {
    listOrvoBotAgentFiles: () => ({ files: [...files], totalBytes: 0, canEdit: true }),
    uploadOrvoBotAgentFile: upload,
  });
  const { client } = await openTestClient(host, realClock);
  await client.orvoBotFiles.reread('bot');
  let add: ReturnType<typeof useUploads>['add'] | undefined;
  const Uploader = () => {
    ({ add } = useUploads('bot'));
    return null;
  };
  await mount(
    <TambClientProvider client={client}>
      <ToastProvider>
        <Uploader />
      </ToastProvider>
    </TambClientProvider>,
  );
  files.push({ name: 'Rates.txt', path: '/files/Rates.txt', sizeBytes: 3, updatedAtMs: 1 });
  void add?.([new File(['Tea: 4'], 'Rates.txt')]);
  const asked = await vi.waitUntil(() => client.alert.shown.get());
  expect(asked.request.title).toBe('Replace the file with the same name?');
  expect(upload).not.toHaveBeenCalled();
});
