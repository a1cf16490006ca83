import { expect, test } from 'vitest';
import type { DocumentSaved } from '../../../contracts/host/library.ts';
import { hashText } from '../../../foundation/hashText.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { ModuleDeps } from '../../client/clientModule.ts';
import { createDocumentSaves } from '../../client/library/documentSaves.ts';
import { registryOver } from '../../client/testing/storedTexts.ts';
import { type DocumentTextDeps, openDocumentText } from './documentText.ts';

const locator = { storeId: 'store', documentId: 'plan' };
const snapshotOf = (source: string) => ({
  locator,
  title: '',
  source,
  revision: hashText(source),
  share: null,
});

/** A document that is open here, and that others write too. While a letter is composed, the editor takes no version. */
async function open(source: string) {
  const clock = createManualClock();
  const writes = createListeners();
  const backend = { stored: source };
  const desktop = {
    popoutAgentId: null,
    getDocument: async () => snapshotOf(backend.stored),
    async saveDocument(save: { source: string; revision: string }): Promise<DocumentSaved> {
      const current = snapshotOf(backend.stored);
      if (current.revision !== save.revision) return { kind: 'changed', current };
      backend.stored = save.source;
      return { kind: 'saved', ...snapshotOf(save.source) };
    },
  };
  const documentSaves = createDocumentSaves({
    runningSince: { snapshots: createCell<ReadonlyMap<string, number>>(new Map()) },
    clock,
    registry: registryOver(new Map()),
    desktop: desktop as unknown as ModuleDeps['desktop'],
    session: {
      isDisposed: false,
      accountSlot: createCell<string | null>('slot'),
      accountScope: () => new AbortController().signal,
    },
  });
  const writer = documentSaves.openWriter(locator);
  const editor = { text: source, isComposing: false, onEdit() {} };
  const client = {
    clock,
    desktop,
    documentSaves,
    documentCopies: { note() {}, subscribeReconnects: () => () => {} },
    pageTitles: {
      subscribeWrites: (fn: (page: object) => void) => writes.add(() => fn({ kind: 'document', ...locator })),
    },
  };
  openDocumentText({
    client: client as unknown as DocumentTextDeps['client'],
    snapshot: snapshotOf(source),
    isCopy: false,
    groupChatId: undefined,
    openEditor({ onEdit }) {
      editor.onEdit = onEdit;
      const show = (change: (current: string) => string) =>
        editor.isComposing ? null : (editor.text = change(editor.text));
      return { read: () => editor.text, show, pictures: () => [], destroy() {} } as unknown as ReturnType<
        DocumentTextDeps['openEditor']
      >;
    },
    write: writer.save,
    noteShown: writer.noteShown,
    goOn: writer.goOn,
    onNews() {},
  });
  return {
    clock,
    backend,
    editor,
    compose(before: string, after: string, isComposing = true) {
      Object.assign(editor, { text: editor.text.replace(before, after), isComposing });
      editor.onEdit();
    },
    writeElsewhere(before: string, after: string) {
      backend.stored = backend.stored.replace(before, after);
      writes.tell();
    },
  };
}

test.each([
  ['is saved half composed', 200, 2500],
  ['was saved half composed', 1200, 2500],
  ['is composed quickly', 100, 300],
])('a word that %s stands there once, however often others write meanwhile', async (_, first, second) => {
  const { clock, backend, editor, compose, writeElsewhere } = await open('Four posters and one surprise.\n');
  compose('surprise', 'surpriseにほ');
  await clock.advance(first);
  writeElsewhere('Four', 'Five');
  await clock.advance(second);
  writeElsewhere('Five', 'Six');
  compose('にほ', 'にほん');
  await clock.advance(300);
  compose('にほん', '日本', false);
  await clock.advance(5000);
  const wanted = 'Six posters and one surprise日本.\n';
  expect([backend.stored, editor.text]).toEqual([wanted, wanted]);
});
