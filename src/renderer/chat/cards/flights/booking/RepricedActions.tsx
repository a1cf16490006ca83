import { Button } from '../../../../platform/ui-kit/buttons/Button.tsx';
import { useTexts } from '../../../../platform/messages/useTranslate.ts';
import type { CardAsk } from '../../actions/askAgent.ts';
import type { BookAction } from '../../actions/useTravelCardActions.ts';
import { CardFooter } from '../../kit/CardFrame.tsx';
import type { RepriceState } from '../priceState.ts';
import { BookButton, type BookButtonProps } from './BookButton.tsx';
import { flightNameOf } from './bookingRequest.ts';
import { text } from './messages.ts';

const RETRIES = {
  expired: { label: text.findCurrent, prompt: 'Find current prices for this flight' },
  failed: { label: text.checkAgain, prompt: 'Check the price of this flight again' },
};

export interface RepricedActionsProps extends Omit<BookButtonProps, 'book'> {
  state: RepriceState;
  book: BookAction | null;
  onAsk: CardAsk | null;
}

export function RepricedActions({ state: { kind }, book, onAsk, ...booked }: RepricedActionsProps) {
  const texts = useTexts();
  const { say } = texts;
  if (kind === 'expired' || (kind === 'failed' && book?.kind !== 'link'))
    return (
      onAsk && (
        <CardFooter>
          <Button
            variant="primary"
            onClick={() => onAsk(`${RETRIES[kind].prompt}: ${flightNameOf(booked, texts)}`)}
          >
            {say(RETRIES[kind].label)}
          </Button>
        </CardFooter>
      )
    );
  return (
    book && (
      <CardFooter>
        <BookButton {...booked} book={book} />
      </CardFooter>
    )
  );
}
