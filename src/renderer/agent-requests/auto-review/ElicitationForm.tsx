import { useId } from 'react';
import { AnswerNote } from '../../chat/answers/RequestCard.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { FormField } from '../../commerce/forms/controls/FormField.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { Choice } from './Choice.tsx';
import { elicitationFieldsOf, type FormValue, type FormValues, keysOf, textOf } from './elicitation.ts';
import type { ElicitationProperty } from './elicitationSchema.ts';

interface ElicitationFormProps {
  properties: readonly ElicitationProperty[];
  values: FormValues;
  problems?: ReadonlyMap<string, string>;
  isDisabled: boolean;
  onChange(id: string, value: NonNullable<FormValue>): void;
}

export const ElicitationForm = ({
  properties,
  values,
  problems,
  isDisabled,
  onChange,
}: ElicitationFormProps) => (
  <div className="tamb-approval__form">
    {properties.map((property) => (
      <PropertyControl
        key={property.id}
        property={property}
        value={values.get(property.id)}
        problem={problems?.get(property.id)}
        disabled={isDisabled}
        onChange={(value) => onChange(property.id, value)}
      />
    ))}
  </div>
);

interface ControlProps {
  property: ElicitationProperty;
  value: FormValue;
  problem?: string;
  disabled: boolean;
  onChange: (value: NonNullable<FormValue>) => void;
}

function PropertyControl(props: ControlProps) {
  const { property, value, problem, disabled, onChange } = props;
  const fields = elicitationFieldsOf([property]);
  const [field] = fields;
  if (!field) return <MultipleChoice {...props} />;
  const options = field.options?.map((option) => ({ ...option, label: visibleLineOf(option.label) }));
  return (
    <FormField
      field={{ ...field, label: visibleLineOf(field.label), options }}
      fields={fields}
      value={textOf(value)}
      error={problem}
      canAct={!disabled}
      onValueChange={(_, next) => onChange(next)}
    />
  );
}

function MultipleChoice({ property, value, problem, disabled, onChange }: ControlProps) {
  const labelId = useId();
  const chosen = keysOf(value);
  const keys = property.options.map(({ key }) => key);
  return (
    <div className="tamb-kit-field" role="group" aria-labelledby={labelId}>
      <KitText id={labelId} level="label" weight="medium" color="secondary">
        {visibleLineOf(property.label)}
      </KitText>
      <div className="tamb-approval__choices">
        {property.options.map(({ key, label }) => (
          <Choice
            key={key}
            checked={chosen.includes(key)}
            disabled={disabled}
            aria-invalid={problem ? true : undefined}
            onCheckedChange={(isOn) =>
              onChange(keys.filter((other) => (other === key ? isOn : chosen.includes(other))))
            }
          >
            {visibleLineOf(label)}
          </Choice>
        ))}
      </div>
      {problem && <AnswerNote>{problem}</AnswerNote>}
    </div>
  );
}
