import { useRef } from 'react';
import { Button, type ButtonProps } from '../../platform/ui-kit/buttons/Button.tsx';

export function FilePickButton({
  accept,
  onPick,
  ...button
}: ButtonProps & { accept?: string; onPick(files: File[]): void }) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <Button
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
