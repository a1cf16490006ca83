import { KitField } from '../../platform/app-kit/fields/KitField.tsx';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { KitSecretInput } from '../../platform/app-kit/fields/KitSecretInput.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { useNewSecret } from './useNewSecret.ts';

export function NewSecretFields({ secret }: { secret: ReturnType<typeof useNewSecret> }) {
  const say = useTranslate();
  const { value, problem, onChange, onBlur } = secret.field('value');
  const textField = (key: 'name' | 'description') => {
    const field = secret.field(key);
    return (
      <KitField label={say(text[key])} isRequired={key === 'name'} error={field.problem}>
        {(control) => (
          <KitInput
            {...control}
            autoComplete="off"
            autoFocus={key === 'name'}
            spellCheck={false}
            value={field.value}
            onBlur={field.onBlur}
            onChange={({ target }) => field.onChange(target.value)}
          />
        )}
      </KitField>
    );
  };
  return (
    <>
      {textField('name')}
      {textField('description')}
      <KitField label={say(text.value)} isRequired error={problem}>
        {(control) => (
          <KitSecretInput {...control} secret={value} onSecretChange={onChange} onBlur={onBlur} />
        )}
      </KitField>
      {secret.saveFailure !== null && (
        <KitNotice role="alert" sentiment="danger" title={say(text.saveFailed)} />
      )}
    </>
  );
}
