import { fieldRowsOf } from '../../../card-formats/forms/fieldRows.ts';
import { destinationOf, type FormRequest, type UserFormField } from '../../../card-formats/forms/userForm.ts';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { AnswerNote, RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { CheckboxRow } from '../../commerce/forms/controls/CheckboxRow.tsx';
import { KitField } from '../../platform/app-kit/fields/KitField.tsx';
import { KitInput } from '../../platform/app-kit/fields/KitInput.tsx';
import { KitSurface, KitSurfaceBody } from '../../platform/app-kit/surface/KitSurface.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { StatusBadge } from '../../platform/ui-kit/status/StatusBadge.tsx';
import { SiteIcon } from './FormSite.tsx';
import { text } from './messages.ts';

interface SentFormProps {
  entry: SendMessageEntry;
  form: FormRequest;
  status: 'submitted' | 'fill_failed';
}

const BADGES = {
  submitted: { tone: 'green', leadingIcon: 'check' },
  fill_failed: { tone: 'red', leadingIcon: 'exclamation-circle' },
} as const;

/** Which fields the Bot has filled. What was typed isn't kept anywhere. */
export function SentForm(props: SentFormProps) {
  const say = useTranslate();
  const { form, status } = props;
  const site = destinationOf(form);
  if (site) return <SentToSite {...props} site={site} />;
  const badge = <StatusBadge {...BADGES[status]}>{say(text[status])}</StatusBadge>;
  return (
    <RequestCard icon="lock" isWaiting={false} title={visibleLineOf(form.title)} badge={badge}>
      <RequestText>{say(text.secureForm)}</RequestText>
      <SentFields {...props} />
    </RequestCard>
  );
}

function SentToSite({ site, ...props }: SentFormProps & { site: URL }) {
  const say = useTranslate();
  const { holdEntry } = useTranscriptInteractions();
  const { entry, form, status } = props;
  const title = visibleLineOf(form.title);
  // What went wrong shouldn't have to be looked for.
  const hasFailure = status === 'fill_failed' || entry.formSubmissionEffect === 'vault-save-failed';
  return (
    <KitSurface surface="elevated" inset="compact" className="tamb-request" role="group" aria-label={title}>
      <KitSurfaceBody>
        <details className="tamb-settled-details" open={hasFailure}>
          <summary className="tamb-settled" onClick={() => holdEntry?.(entry.id, 'unless-pinned')}>
            <SiteIcon site={site} liveHost={form.liveHost} />
            <b className="tamb-user-form__host">{site.hostname}</b>{' '}
            <span className="tamb-settled__label tamb-user-form__status" data-status={status}>
              {say(text[status])}
            </span>{' '}
            {status !== 'submitted' && <bdi className="tamb-settled__detail">{title}</bdi>}
            <Icon name="chevron-down" size="xs" className="tamb-settled__chevron" aria-hidden />
          </summary>
          <div className="tamb-settled-details__body">
            <h3 className="tamb-request__title">{title}</h3>
            <SentFields {...props} />
          </div>
        </details>
      </KitSurfaceBody>
    </KitSurface>
  );
}

function SentFields({ entry, form }: SentFormProps) {
  const say = useTranslate();
  const effect = entry.formSubmissionEffect;
  return (
    <div className="tamb-form-fields">
      {fieldRowsOf(form.fields).map((row) => (
        <div key={row[0].id} className="tamb-form-row">
          {row.map((field) => (
            <SentField key={field.id} field={field} entry={entry} />
          ))}
        </div>
      ))}
      {effect === 'saved-to-vault' && <RequestText>{say(text.savedToVault)}</RequestText>}
      {effect === 'vault-save-failed' && <AnswerNote>{say(text.notSavedToVault)}</AnswerNote>}
    </div>
  );
}

function SentField({ field, entry }: { field: UserFormField; entry: SendMessageEntry }) {
  const say = useTranslate();
  const { filled = false, fillFailed } = entry.formFieldOutcomes?.find(({ id }) => id === field.id) ?? {};
  const labelled = {
    label: field.label,
    isRequired: field.required,
    requirementMarker: 'asterisk',
    error: fillFailed ? say(text.fieldFailed) : undefined,
  } as const;
  if (field.type === 'checkbox')
    return (
      <CheckboxRow {...labelled} name={field.id} isChecked={filled || field.required === true} disabled />
    );
  return (
    <KitField {...labelled}>
      {(control) => (
        <KitInput {...control} disabled placeholder={filled ? say(text.fieldFilled) : undefined} />
      )}
    </KitField>
  );
}
