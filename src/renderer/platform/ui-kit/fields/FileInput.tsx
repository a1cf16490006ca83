import type { ComponentProps } from 'react';

type FileInputProps = Omit<ComponentProps<'input'>, 'type' | 'hidden' | 'onChange'> & {
  onPick(files: File[]): void;
};

/** Shows nothing. A click on its `ref` opens the desktop's own dialog for files. */
export const FileInput = ({ onPick, ...input }: FileInputProps) => (
  <input
    {...input}
    type="file"
    hidden
    onChange={({ currentTarget }) => {
      const files = [...(currentTarget.files ?? [])];
      // Or picking the same file again would be no change.
      currentTarget.value = '';
      if (files.length > 0) onPick(files);
    }}
  />
);
