import { type ReactNode, type SubmitEvent, useRef } from 'react';
import { flushSync } from 'react-dom';
import { cardRoleOf, fieldWithRole } from '../../../card-formats/forms/fieldRoles.ts';
import { destinationOf, type FormRequest } from '../../../card-formats/forms/userForm.ts';
import { AnswerNote, keepFocusInRow, RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import type { CardFields } from '../../commerce/forms/card-photos/cardPhotoFields.ts';
import { CardPhotoPicker } from '../../commerce/forms/card-photos/CardPhotoPicker.tsx';
import { changesByRead } from '../../commerce/forms/card-photos/changesByRead.ts';
import { PhotoFillBoundary } from '../../commerce/forms/card-photos/PhotoFillBoundary.tsx';
import { usePhotoFill } from '../../commerce/forms/card-photos/usePhotoFill.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { StatusBadge } from '../../platform/ui-kit/status/StatusBadge.tsx';
import { FormActions } from './FormActions.tsx';
import { FormSite } from './FormSite.tsx';
import { InlineUserForm } from './InlineUserForm.tsx';
import { text } from './messages.ts';
import type { FormAnswer } from './useFormAnswer.ts';
import { type OpenForm, useOpenForm } from './useOpenForm.ts';

interface OpenFormProps {
  form: FormRequest;
  answer: FormAnswer;
}

export function OpenFormCard({ entryId, ...props }: OpenFormProps & { entryId: string }) {
  const open = useOpenForm(entryId, props.form, props.answer);
  const Face = fieldWithRole(open.fields, 'cc_number') ? PaymentFormFace : FormFace;
  return <Face {...props} open={open} />;
}

function PaymentFormFace(props: OpenFormProps & { open: OpenForm }) {
  const { fields, canAct, readValues, onValueChange } = props.open;
  const cardFields = fields.flatMap((field) => {
    const role = cardRoleOf(field);
    return role ? [{ role, id: field.id }] : [];
  });
  const currentValues = () =>
    Object.fromEntries(cardFields.map(({ role, id }) => [role, readValues()[id] ?? '']));
  const lastRead = useRef<CardFields>(undefined);
  const fill = usePhotoFill({
    canAct,
    currentValues,
    onFill(read) {
      const changes = changesByRead({ read, lastRead: lastRead.current, values: currentValues() });
      lastRead.current = read;
      for (const { role, id } of cardFields)
        if (changes[role] !== undefined) onValueChange(id, changes[role]);
    },
  });
  return (
    <PhotoFillBoundary fill={fill}>
      <FormFace {...props} lead={<CardPhotoPicker fill={fill} />} />
    </PhotoFillBoundary>
  );
}

function FormFace({ form, answer, open, lead }: OpenFormProps & { open: OpenForm; lead?: ReactNode }) {
  const say = useTranslate();
  const site = destinationOf(form);
  const firstField = useRef<HTMLElement>(null);
  const submit = (event: SubmitEvent<HTMLFormElement>) => {
    // The browser's own submission would put the values into an address.
    event.preventDefault();
    const element = event.currentTarget;
    const halfDates = [...element.querySelectorAll<HTMLInputElement>('input[type="date"]:invalid')];
    if (flushSync(() => open.submit(halfDates.map(({ name }) => name)))) keepFocusInRow(element);
    // With nothing filled in, no field is wrong by itself.
    else (element.querySelector<HTMLElement>('[aria-invalid="true"]') ?? firstField.current)?.focus();
  };
  const actions = (
    <FormActions answer={answer} submitLabel={say(text.submit)} runningLabel={say(text.submitting)} />
  );
  return (
    // The address tells password managers which site the fields are for; the page's policy lets nothing go there.
    <form noValidate action={site?.href} method="post" onSubmit={submit}>
      <RequestCard
        icon="lock"
        title={visibleLineOf(form.title)}
        badge={<StatusBadge>{say(text.secureForm)}</StatusBadge>}
        answer={answer}
        actions={actions}
      >
        {form.instruction && (
          <RequestText>
            <bdi>{form.instruction}</bdi>
          </RequestText>
        )}
        {site && <FormSite site={site} liveHost={form.liveHost} />}
        <div className="tamb-form-fields">
          {lead}
          <InlineUserForm open={open} firstFieldRef={firstField} />
        </div>
        {open.formError && <AnswerNote>{open.formError}</AnswerNote>}
      </RequestCard>
    </form>
  );
}
