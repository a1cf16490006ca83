import { useRef } from 'react';
import { KitButton, type KitButtonProps } from '../../platform/app-kit/buttons/buttons.tsx';

export function FilePickButton({
  accept,
  onPick,
  ...button
}: KitButtonProps & { accept?: string; onPick(files: File[]): void }) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <KitButton
        variant="secondary"
        leadingIcon="arrow-bracket-from-up"
        {...button}
        onClick={() => input.current?.click()}
      />
      <input
        ref={input}
        type="file"
        multiple
        hidden
        accept={accept}
        onChange={({ currentTarget }) => {
          const files = [...(currentTarget.files ?? [])];
          // Or the same file couldn't be picked again.
          currentTarget.value = '';
          if (files.length > 0) onPick(files);
        }}
      />
    </>
  );
}
