import { type ReactNode, useId } from 'react';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { TextInput } from '../../platform/ui-kit/fields/TextInput.tsx';
import { text } from './messages.ts';
import type { Pair } from './serverFields.ts';

interface EditorProps<Item> {
  label: string;
  values: readonly Item[];
  readOnly: boolean;
  error?: string | undefined;
  onChange(values: readonly Item[]): void;
}

export const codeInputProps = { autoComplete: 'off', spellCheck: false, dir: 'ltr' } as const;

export function FieldGroup({
  label,
  error,
  children,
}: {
  label: string;
  error?: string | undefined;
  children: ReactNode;
}) {
  const id = useId();
  return (
    <div
      role="group"
      className="tamb-kit-field"
      aria-labelledby={id}
      aria-describedby={error ? `${id}-error` : undefined}
    >
      <KitText id={id} level="label" weight="medium" color="secondary">
        {label}
      </KitText>
      {children}
      {error && (
        <KitText id={`${id}-error`} role="alert" level="label" color="red">
          {error}
        </KitText>
      )}
    </div>
  );
}
/** An empty row always waits at the end. */
const withSpare = <Item,>(values: readonly Item[], isEmpty: (value: Item) => boolean, spare: Item) => {
  const last = values.at(-1);
  return last === undefined || !isEmpty(last) ? [...values, spare] : values;
};

export function PairEditor({ label, values, readOnly, error, onChange }: EditorProps<Pair>) {
  const say = useTranslate();
  const rows = withSpare(values, ({ key, value }) => !key && !value, { key: '', value: '' });
  const edit = (at: number, change: Partial<Pair>) =>
    onChange(rows.map((row, index) => (index === at ? { ...row, ...change } : row)));
  return (
    <FieldGroup label={label} error={error}>
      {rows.map((row, at) => (
        // Only its position identifies a row.
        <div key={at} className="tamb-custom-server__pair">
          {(['key', 'value'] as const).map((part) => (
            <TextInput
              key={part}
              size="lg"
              {...codeInputProps}
              aria-label={say(text[part])}
              placeholder={say(text[part])}
              readOnly={readOnly}
              value={row[part]}
              onChange={({ target }) => edit(at, { [part]: target.value })}
            />
          ))}
        </div>
      ))}
    </FieldGroup>
  );
}

export function ListEditor({
  label,
  values,
  readOnly,
  placeholder,
  onChange,
}: EditorProps<string> & { placeholder: string }) {
  const rows = withSpare(values, (value) => value === '', '');
  return (
    <FieldGroup label={label}>
      {rows.map((row, at) => (
        <TextInput
          key={at}
          size="lg"
          {...codeInputProps}
          aria-label={placeholder}
          placeholder={placeholder}
          readOnly={readOnly}
          value={row}
          onChange={({ target }) =>
            onChange(rows.map((value, index) => (index === at ? target.value : value)))
          }
        />
      ))}
    </FieldGroup>
  );
}
