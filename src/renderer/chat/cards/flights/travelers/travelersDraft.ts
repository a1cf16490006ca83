import type { FlightTravelersCard } from '../../../../../card-formats/flights/flightTravelers.ts';
import type { FlightTravelersReply } from '../../../../../card-formats/flights/flightTravelersReply.ts';
import type { TravelersDraft } from '../../../../client/answers/answerKinds.ts';
import { plainFigures } from '../../../../../foundation/plainFigures.ts';
import { dialledNumberOf } from '../../../../platform/app-kit/fields/phoneCountry.ts';
import { requestTag } from '../../actions/requestText.ts';
import type { TravelerField } from './travelerSections.ts';
import { checkTravelerField, type FieldIssue, normalNameOf } from './travelerFields.ts';

export const fieldKeyOf = (traveler: number, field: string): string => `${traveler}.${field}`;

export const emptyDraftOf = (card: FlightTravelersCard): TravelersDraft => ({
  values: {},
  // Fields that the airline refused show their issue at once.
  shownIssues: card.missing.flatMap(({ traveler, refusals = {} }) =>
    Object.keys(refusals).map((field) => fieldKeyOf(traveler, field)),
  ),
  useGivenContact: false,
  saveToProfile: card.profileSaveChecked === true,
});

/** What was sent, to be shown in the closed form. */
export const draftOfReply = ({
  travelers,
  useGivenContact,
  saveToProfile,
}: FlightTravelersReply): TravelersDraft => ({
  values: Object.fromEntries(
    travelers.flatMap(({ traveler, ...fields }) =>
      Object.entries(fields).map(([field, value]) => [fieldKeyOf(traveler, field), value]),
    ),
  ),
  shownIssues: [],
  useGivenContact: useGivenContact === true,
  saveToProfile: saveToProfile === true,
});

export function issuesOf(
  { missing, nameLetters }: FlightTravelersCard,
  { values }: TravelersDraft,
  nowMs: number,
) {
  const issues = new Map<string, FieldIssue>();
  for (const { traveler, fields, refusals } of missing)
    for (const field of fields) {
      const key = fieldKeyOf(traveler, field);
      const refusal = field === 'givenName' || field === 'familyName' ? refusals?.[field] : undefined;
      const issue = checkTravelerField(field, values[key], { refusal, nameLetters, nowMs });
      if (issue) issues.set(key, issue);
    }
  return issues;
}

/** For a draft without issues. */
export function travelersReplyTextOf(card: FlightTravelersCard, draft: TravelersDraft): string {
  function sentValueOf(traveler: number, field: TravelerField) {
    const value = draft.values[fieldKeyOf(traveler, field)]?.trim() ?? '';
    // Without the zero of "+44 07700 900123", which is only dialled at home.
    if (field === 'phone') return dialledNumberOf(value, '') ?? plainFigures(value).replace(/[^+\d]/g, '');
    return field === 'givenName' || field === 'familyName' ? normalNameOf(value, card.nameLetters) : value;
  }
  return requestTag('flight_travelers_reply', {
    v: 1,
    offerId: card.offerId,
    travelers: card.missing.map(({ traveler, fields }) => ({
      traveler,
      ...Object.fromEntries(fields.map((field) => [field, sentValueOf(traveler, field)])),
    })),
    ...(card.contactConflict && { useGivenContact: draft.useGivenContact }),
    ...(card.profileSaveOffered && { saveToProfile: draft.saveToProfile }),
  });
}
