import type { FlightsCard } from '../../../../card-formats/flights/flights.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { CardAsk } from '../actions/askAgent.ts';
import { CardFollowUpRow } from '../actions/CardFollowUpBar.tsx';
import { cleanRequestText } from '../actions/requestText.ts';
import { unsearchedAirportsOf } from './flightFacts.ts';
import { text } from './messages.ts';

const MOST_PROMPT_CHARACTERS = 500;

export interface FlightListActionsProps {
  card: FlightsCard;
  isStale: boolean;
  onAsk: CardAsk | null;
  onShowMore: (() => void) | null;
}

export function FlightListActions({ card, isStale, onAsk, onShowMore }: FlightListActionsProps) {
  const say = useTranslate();
  const {
    skipped,
    unmatched: [unmatched],
  } = unsearchedAirportsOf(card);
  // Names the trip, since the conversation may hold other searches.
  const trip = card.search.journeys
    .map(({ origin, destination, date }) => `${origin} to ${destination} on ${date}`)
    .join(', then ');
  const asks = [
    isStale && { label: say(text.refreshPrices), prompt: `Refresh these flight prices: ${trip}` },
    skipped.length > 0 && {
      label: say(text.searchSkipped),
      prompt: `Search the airports you skipped: ${new Intl.ListFormat('en').format(skipped)}`,
    },
    unmatched !== undefined && {
      label: say(text.searchOnly, { unmatched }),
      prompt: `Search only flights at ${unmatched}`,
    },
    ...(card.followUps ?? []),
  ].filter((ask) => ask !== false);
  if (!onShowMore && (!onAsk || asks.length === 0)) return null;
  return (
    <CardFollowUpRow>
      {onShowMore && <Button onClick={() => onShowMore()}>{say(text.moreFlights)}</Button>}
      {onAsk &&
        asks.map(({ label, prompt }, index) => (
          <Button
            key={`${index}/${label}`}
            onClick={() => onAsk(cleanRequestText(prompt, MOST_PROMPT_CHARACTERS))}
          >
            {label}
          </Button>
        ))}
    </CardFollowUpRow>
  );
}
