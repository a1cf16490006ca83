import { useEffect, useRef, useState } from 'react';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { useClient } from '../../../client/useClient.tsx';
import { admitPhotos, type PhotoRefusal } from './admitPhotos.ts';
import type { CardFields } from './cardPhotoFields.ts';
import { text } from './messages.ts';
import { readCardPhotoForForm } from './readForForm.ts';

export type PhotoFillStatus =
  | { kind: 'idle' }
  | { kind: 'reading' }
  /** `notice` tells of files that were left out. */
  | {
      kind: 'settled';
      message: MessageId;
      notice?: MessageId;
      refusal?: PhotoRefusal;
      isFilled: boolean;
      canRetry: boolean;
    };

export interface PhotoFill {
  canAct: boolean;
  photos: readonly File[];
  status: PhotoFillStatus;
  /** With `replaces`, they take the place of the photos that are there. */
  add(files: readonly File[], options?: { replaces?: boolean }): void;
  remove(index: number): void;
  retry(): void;
  /** Forgets the photos and how their read has ended. */
  clear(): void;
}

interface PhotoFillForm {
  canAct: boolean;
  currentValues(): CardFields;
  onFill(values: CardFields): void;
}

/** Each new photo reads all of them again. The photos go with the view; only what they filled stays. */
export function usePhotoFill({ canAct, currentValues, onFill }: PhotoFillForm): PhotoFill {
  const { cardPhotos } = useClient();
  const [photos, setPhotos] = useState<readonly File[]>([]);
  const [status, setStatus] = useState<PhotoFillStatus>({ kind: 'idle' });
  const running = useRef<AbortController>(null);
  useEffect(() => (canAct ? () => running.current?.abort() : undefined), [canAct]);

  async function read(files: readonly File[], notice?: MessageId) {
    running.current?.abort();
    const mine = new AbortController();
    running.current = mine;
    setStatus({ kind: 'reading' });
    const before = new Map(Object.entries(currentValues()));
    const result = await readCardPhotoForForm(cardPhotos.readCardPhoto, files, mine.signal);
    if (running.current !== mine) return;
    if (!result) return setStatus({ kind: 'idle' });
    const { message, values, canRetry } = result;
    // What the user typed while the photos were read is newer than they are.
    const now = new Map(Object.entries(currentValues()));
    if (values)
      onFill(
        Object.fromEntries(Object.entries(values).filter(([name]) => now.get(name) === before.get(name))),
      );
    setStatus({ kind: 'settled', message, notice, isFilled: values !== undefined, canRetry });
  }

  return {
    canAct,
    photos,
    status,
    add(files, { replaces = false } = {}) {
      if (!canAct) return;
      const kept = replaces ? [] : photos;
      const admitted = admitPhotos(kept, files);
      const { refusal } = admitted;
      const notice = refusal && text[refusal];
      if (admitted.photos.length > kept.length) {
        setPhotos(admitted.photos);
        void read(admitted.photos, notice);
      } else if (notice)
        setStatus({ kind: 'settled', message: notice, refusal, isFilled: false, canRetry: false });
    },
    remove(index) {
      running.current?.abort();
      setPhotos(photos.toSpliced(index, 1));
      setStatus({ kind: 'idle' });
    },
    retry: () => void read(photos),
    clear() {
      running.current?.abort();
      setPhotos([]);
      setStatus({ kind: 'idle' });
    },
  };
}
