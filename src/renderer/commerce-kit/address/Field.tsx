import { type ReactNode, useId } from 'react';
import { Text } from '../design/Text.tsx';

export interface FieldControl {
  id: string;
  'aria-invalid'?: true;
  'aria-describedby'?: string;
}

/** A control with its name, and what is wrong with it. */
export function Field(props: {
  label: string;
  problem: string | undefined;
  children(control: FieldControl): ReactNode;
}) {
  const { label, problem, children } = props;
  const id = useId();
  return (
    <div className="zell-credits-field">
      <Text as="label" size="subtext1" color="secondary" htmlFor={id}>
        {label}
      </Text>
      <div className="zell-field-control">
        {children({
          id,
          ...(problem && { 'aria-invalid': true, 'aria-describedby': `${id}-problem` }),
        })}
      </div>
      {problem && (
        <Text size="subtext2" color="destructive" role="alert" id={`${id}-problem`}>
          {problem}
        </Text>
      )}
    </div>
  );
}
