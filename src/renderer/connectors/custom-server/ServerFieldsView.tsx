import { KitField } from '../../platform/app-kit/fields/KitField.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Radio, RadioGroup } from '../../platform/ui-kit/choices/Radio.tsx';
import { TextInput } from '../../platform/ui-kit/fields/TextInput.tsx';
import { FieldGroup, ListEditor, PairEditor, codeInputProps } from './editors.tsx';
import { text } from './messages.ts';
import type { ServerFields } from './serverFields.ts';
import type { FormProblem } from './serverProblems.ts';

interface ServerFieldsViewProps {
  fields: ServerFields;
  problem: FormProblem | null;
  readOnly: boolean;
  onEdit(change: Partial<ServerFields>): void;
}

const KINDS = [
  { kind: 'remote', label: text.remote, hint: text.remoteHint },
  { kind: 'command', label: text.command, hint: text.commandHint },
] as const;

export function ServerFieldsView({ fields, problem, readOnly, onEdit }: ServerFieldsViewProps) {
  const say = useTranslate();
  const errorIn = (field: FormProblem['field']) => (problem?.field === field ? problem.text : undefined);
  const input = (key: 'name' | 'url' | 'command' | 'clientId' | 'clientSecret') => ({
    ...codeInputProps,
    size: 'lg' as const,
    readOnly,
    value: fields[key],
    onChange: ({ target }: { target: HTMLInputElement }) => onEdit({ [key]: target.value }),
  });
  return (
    <>
      <KitField label={say(text.name)} error={errorIn('name')} isRequired>
        {(control) => <TextInput {...control} {...input('name')} dir="auto" autoFocus />}
      </KitField>
      <FieldGroup label={say(text.whereItRuns)}>
        <RadioGroup
          className="tamb-custom-server__kinds"
          aria-label={say(text.whereItRuns)}
          value={fields.kind}
          disabled={readOnly}
          onValueChange={(kind) => onEdit({ kind: kind === 'command' ? 'command' : 'remote' })}
        >
          {KINDS.map(({ kind, label, hint }) => (
            <label key={kind} className="tamb-custom-server__kind">
              <Radio value={kind} />
              <span>
                <KitText weight="medium">{say(label)}</KitText>
                <KitText level="label" color="tertiary">
                  {say(hint)}
                </KitText>
              </span>
            </label>
          ))}
        </RadioGroup>
      </FieldGroup>
      {fields.kind === 'remote' ? (
        <>
          <KitField label={say(text.url)} error={errorIn('transport')} isRequired>
            {(control) => (
              <TextInput
                {...control}
                {...input('url')}
                className="tamb-custom-server__code"
                inputMode="url"
                placeholder="https://"
              />
            )}
          </KitField>
          <PairEditor
            label={say(text.headers)}
            values={fields.headers}
            readOnly={readOnly}
            error={errorIn('pairs')}
            onChange={(headers) => onEdit({ headers })}
          />
          <FieldGroup label={say(text.signInApp)} error={errorIn('signInApp')}>
            <div className="tamb-custom-server__pair">
              <TextInput
                {...input('clientId')}
                aria-label={say(text.clientId)}
                placeholder={say(text.clientId)}
              />
              <TextInput
                {...input('clientSecret')}
                type="password"
                autoComplete="new-password"
                aria-label={say(text.clientSecret)}
                placeholder={say(text.clientSecret)}
              />
            </div>
          </FieldGroup>
        </>
      ) : (
        <>
          <KitField label={say(text.commandLabel)} error={errorIn('transport')} isRequired>
            {(control) => (
              <TextInput {...control} {...input('command')} className="tamb-custom-server__code" />
            )}
          </KitField>
          <ListEditor
            label={say(text.args)}
            placeholder={say(text.arg)}
            values={fields.args}
            readOnly={readOnly}
            onChange={(args) => onEdit({ args })}
          />
          <PairEditor
            label={say(text.env)}
            values={fields.env}
            readOnly={readOnly}
            error={errorIn('pairs')}
            onChange={(env) => onEdit({ env })}
          />
        </>
      )}
    </>
  );
}
