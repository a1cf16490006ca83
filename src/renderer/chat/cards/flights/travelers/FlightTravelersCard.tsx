import type { SyntheticEvent } from 'react';
import { flushSync } from 'react-dom';
import { Button } from '../../../../platform/ui-kit/buttons/Button.tsx';
import { KitTile } from '../../../../platform/app-kit/rows/KitTile.tsx';
import { KitText } from '../../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../../platform/messages/useTranslate.ts';
import { Checkbox } from '../../../../platform/ui-kit/choices/Checkbox.tsx';
import type { ResultCardProps } from '../../cardKind.ts';
import { asksForNames, type TravelerField, travelerSectionsOf } from './travelerSections.ts';
import { CardFooter, CardFrame, CardHeader, CardLine, CardSection } from '../../kit/CardFrame.tsx';
import { CardStatusBadge } from '../../kit/CardParts.tsx';
import { text } from './messages.ts';
import { TravelerFieldInput } from './TravelerFieldInput.tsx';
import './travelers.css';
import { fieldKeyOf } from './travelersDraft.ts';
import { useTravelersForm } from './useTravelersForm.ts';

const FIRST_INVALID = 'input[aria-invalid="true"], [aria-invalid="true"] button';

export default function FlightTravelersCard(props: ResultCardProps<'flight_travelers'>) {
  const say = useTranslate();
  const { card } = props;
  const { state, draft, shownIssues, hasFailed, change, submit } = useTravelersForm(props);
  const isClosed = state !== 'open';
  const conflicts = card.contactConflict?.map(({ field }) => field).join('');

  function onSubmit(event: SyntheticEvent<HTMLFormElement>) {
    event.preventDefault();
    if (!flushSync(submit)) event.currentTarget.querySelector<HTMLElement>(FIRST_INVALID)?.focus();
  }

  function inputOf(traveler: number, field: TravelerField) {
    const key = fieldKeyOf(traveler, field);
    const value = draft.values[key] ?? '';
    return (
      <TravelerFieldInput
        key={field}
        {...{ field, value, isClosed }}
        issue={isClosed ? undefined : shownIssues.get(key)}
        onChange={(typed) => change(({ values }) => ({ values: { ...values, [key]: typed } }))}
        onLeave={() => value && change((now) => ({ shownIssues: [...new Set(now.shownIssues).add(key)] }))}
      />
    );
  }

  const checkboxOf = (name: 'useGivenContact' | 'saveToProfile') => (
    <label className="tamb-travelers__check">
      <Checkbox
        checked={draft[name]}
        disabled={isClosed}
        onCheckedChange={(isOn) => change(() => ({ [name]: isOn }))}
      />
      {say(text[name])}
    </label>
  );

  return (
    <form noValidate onSubmit={onSubmit}>
      <CardFrame label={say(text.title)} className="tamb-travelers">
        <CardHeader
          leading={<KitTile icon="plane" />}
          title={say(text.title)}
          subtitle={asksForNames(card) && say(text.nameHint)}
        />
        {travelerSectionsOf(card).map(({ traveler, name, isPrefilled, rows }) => (
          <CardSection key={traveler} role="group" aria-label={name}>
            <div className="tamb-card__text">
              <KitText weight="medium" truncate>
                <bdi>{name}</bdi>
              </KitText>
              {isPrefilled && <CardLine>{say(text.prefilled)}</CardLine>}
            </div>
            {rows.map((fields) => (
              <div key={fields[0]} className="tamb-travelers__row">
                {fields.map((field) => inputOf(traveler, field))}
              </div>
            ))}
          </CardSection>
        ))}
        {conflicts && (
          <CardSection>
            <CardLine>{say(text.conflict, { fields: conflicts })}</CardLine>
            {checkboxOf('useGivenContact')}
          </CardSection>
        )}
        {card.profileSaveOffered && <CardSection>{checkboxOf('saveToProfile')}</CardSection>}
        <CardFooter>
          {state === 'open' ? (
            <>
              {/* Leaving a field may show its issue, which would move the button away from under the pointer. */}
              <Button type="submit" variant="primary" onMouseDown={(event) => event.preventDefault()}>
                {say(text.send)}
              </Button>
              <KitText role="status" level="label" color="red">
                {shownIssues.size > 0 ? say(text.incomplete) : hasFailed && say(text.notSent)}
              </KitText>
            </>
          ) : (
            <CardStatusBadge
              status={{ kind: state === 'sent' ? 'success' : 'muted', label: say(text[state]) }}
            />
          )}
        </CardFooter>
      </CardFrame>
    </form>
  );
}
