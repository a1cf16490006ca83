import { useRef } from 'react';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { FileInput } from '../../../platform/ui-kit/fields/FileInput.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';

export function AddFilesButton({ onFiles }: { onFiles(files: File[]): void }) {
  const say = useTranslate();
  const picker = useRef<HTMLInputElement>(null);
  return (
    <span>
      <IconButton
        variant="ghost"
        rounded
        size="lg"
        icon="plus"
        aria-label={say(text.addFiles)}
        onClick={() => picker.current?.click()}
      />
      <FileInput ref={picker} multiple onPick={onFiles} />
    </span>
  );
}
