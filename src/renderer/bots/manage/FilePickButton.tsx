import { useRef } from 'react';
import { Button, type ButtonProps } from '../../platform/ui-kit/buttons/Button.tsx';
import { FileInput } from '../../platform/ui-kit/fields/FileInput.tsx';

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
      <FileInput ref={input} multiple accept={accept} onPick={onPick} />
    </>
  );
}
