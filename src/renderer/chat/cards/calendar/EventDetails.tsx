import type { CalendarEvent } from '../../../../card-formats/calendarEvent.ts';
import { initialsOf } from '../../../platform/app-kit/avatar/initialsOf.ts';
import { KitAvatar } from '../../../platform/app-kit/avatar/KitAvatar.tsx';
import { KitSectionLabel } from '../../../platform/app-kit/surface/KitSurface.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { CardLine, CardSection } from '../kit/CardFrame.tsx';
import './calendarEvent.css';
import { DayTimelineView } from './DayTimelineView.tsx';
import { text } from './messages.ts';

/** Tells when, with whom and where the event is. */
export function EventDetails({ event, guestsId }: { event: CalendarEvent; guestsId?: string }) {
  const { say } = useTexts();
  const { guests, location } = event;
  return (
    <>
      <CardSection>
        <DayTimelineView event={event} />
      </CardSection>
      {guests.length > 0 && (
        <CardSection>
          <KitSectionLabel>{say(text.guests)}</KitSectionLabel>
          <ul id={guestsId} className="tamb-calendar__guests" aria-label={say(text.guests)}>
            {guests.map((guest, index) => (
              <Guest key={`${index}/${guest.name}`} {...guest} />
            ))}
          </ul>
        </CardSection>
      )}
      {location && (
        <CardSection>
          <KitSectionLabel>{say(text.location)}</KitSectionLabel>
          <div className="tamb-card__text">
            <KitText truncate>
              <bdi>{location.name}</bdi>
            </KitText>
            {location.address && <CardLine>{location.address}</CardLine>}
          </div>
        </CardSection>
      )}
    </>
  );
}

function Guest({ name, email, isSelf, isOptional }: CalendarEvent['guests'][number]) {
  const { say, locale } = useTexts();
  return (
    <li>
      <KitAvatar sizePx={20} fontSizePx={9} initials={initialsOf({ name, email }, locale)} />
      <KitText truncate>
        <bdi>{name}</bdi>
      </KitText>
      {isSelf && <small>{say(text.you)}</small>}
      {isOptional && <small>{say(text.optional)}</small>}
      {email && (
        <span className="tamb-calendar__email">
          <bdi dir="ltr">{email}</bdi>
        </span>
      )}
    </li>
  );
}
