import { useEffect, useMemo, useRef, useState } from 'react';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import type {
  DocumentSaveOutcome,
  DocumentVersion,
  DocumentWriter,
} from '../../client/library/documentSaves.ts';
import { useClient } from '../../client/useClient.tsx';

export type DocumentSaveState =
  { kind: 'clean' } | { kind: 'saving' | 'error'; source: string } | { kind: 'saved'; title: string };

export interface DocumentEdits {
  save: DocumentSaveState;
  submit(source: string): void;
  /** Never rejects. */
  write(source: string): Promise<DocumentSaveOutcome>;
  reset(): void;
  noteShown: DocumentWriter['noteShown'];
  goOn: DocumentWriter['goOn'];
}

/** Saves one page by `documentSaves`, and tells how the newest save stands, whatever an older one came to. */
export function useDocumentSave(
  locator: DocumentLocator,
  onSaved?: (locator: DocumentLocator, outcome: Extract<DocumentSaveOutcome, { kind: 'saved' }>) => void,
): DocumentEdits {
  const { documentSaves } = useClient();
  const { storeId, documentId } = locator;
  const [save, setSave] = useState<DocumentSaveState>({ kind: 'clean' });
  const newest = useRef(0);
  const writer = useRef<DocumentWriter | null>(null);
  const afterSave = useRef(onSaved);
  useEffect(() => {
    afterSave.current = onSaved;
  });

  useEffect(() => {
    const own = documentSaves.openWriter({ storeId, documentId });
    writer.current = own;
    return own.close;
  }, [documentSaves, storeId, documentId]);

  const commands = useMemo(() => {
    const write = async (source: string): Promise<DocumentSaveOutcome> => {
      const own = ++newest.current;
      const isCurrent = () => own === newest.current;
      setSave({ kind: 'saving', source });
      const outcome: DocumentSaveOutcome = (await writer.current?.save(source)) ?? {
        kind: 'failed',
        error: new Error('The page isn’t open yet.'),
      };
      if (outcome.kind === 'saved') {
        if (isCurrent()) setSave({ kind: 'saved', title: outcome.title });
        afterSave.current?.({ storeId, documentId }, outcome);
      } else if (isCurrent()) setSave({ kind: 'error', source });
      return outcome;
    };
    return {
      write,
      submit: (source: string) => void write(source),
      reset() {
        newest.current++;
        setSave({ kind: 'clean' });
      },
      noteShown: (version: DocumentVersion, isAnew?: boolean) => writer.current?.noteShown(version, isAnew),
      goOn: () => writer.current?.goOn(),
    };
  }, [storeId, documentId]);
  return { save, ...commands };
}
