import { useRef } from 'react';
import { KitIconButton } from '../../platform/app-kit/buttons/buttons.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export function AddFilesButton({ onFiles }: { onFiles(files: File[]): void }) {
  const say = useTranslate();
  const picker = useRef<HTMLInputElement>(null);
  return (
    <span>
      <KitIconButton
        variant="tertiary"
        shape="circle"
        size="lg"
        icon="plus"
        aria-label={say(text.addFiles)}
        onClick={() => picker.current?.click()}
      />
      <input
        ref={picker}
        type="file"
        multiple
        hidden
        onChange={({ target }) => {
          onFiles([...(target.files ?? [])]);
          // Or picking the same file again would be no change.
          target.value = '';
        }}
      />
    </span>
  );
}
