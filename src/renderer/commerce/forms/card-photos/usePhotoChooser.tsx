import { type ReactNode, useRef } from 'react';
import { CARD_PHOTO_TYPES } from '../../../../contracts/host/cardPhotos.ts';
import { FileInput } from '../../../platform/ui-kit/fields/FileInput.tsx';
import type { PhotoFill } from './usePhotoFill.ts';

/** Has the user choose photos of a card. `input` must be drawn somewhere in the form. */
export function usePhotoChooser(fill: Pick<PhotoFill, 'add'>): {
  choose(options?: { replaces: boolean }): void;
  input: ReactNode;
} {
  const chooser = useRef<HTMLInputElement>(null);
  const options = useRef({ replaces: false });
  return {
    choose(asked = { replaces: false }) {
      options.current = asked;
      chooser.current?.click();
    },
    input: (
      <FileInput
        ref={chooser}
        accept={CARD_PHOTO_TYPES.join(',')}
        multiple
        onPick={(files) => fill.add(files, options.current)}
      />
    ),
  };
}
