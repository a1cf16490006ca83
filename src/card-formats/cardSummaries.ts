import type { Texts } from '../foundation/messages/texts.ts';
import { readDiningCard } from './dining/dining.ts';
import { diningTextContext, reservationOutcomeLabel, reservationOutcomeText } from './dining/diningTexts.ts';
import { readShipmentSummary } from './shipments/shipmentSummary.ts';
import { text } from './messages.ts';

interface CardSummary {
  /** The summary as the Bot writes it. */
  english: string;
  localized: string;
}

function summaryOf(card: unknown, texts: Texts): CardSummary | undefined {
  const shipment = readShipmentSummary(card);
  if (shipment) {
    const { merchant, orderNumber, stage } = shipment;
    return {
      english: `${merchant} order ${orderNumber}: ${stage.replaceAll('_', ' ')}`,
      localized: texts.say(text.shipment, { merchant, orderNumber, stage }),
    };
  }
  const dining = readDiningCard(card);
  const booked = dining?.restaurants.find(({ outcome }) => outcome);
  if (!dining || !booked?.outcome) return undefined;
  const context = diningTextContext(texts, texts.locale, dining.provider);
  return {
    english: `${booked.name}: ${reservationOutcomeText(context.providerName, booked.outcome)}`,
    localized: `${booked.name}: ${reservationOutcomeLabel(context, booked.outcome)}`,
  };
}

/**
 * A message with cards ends in an English line for each, with or without a full stop. Puts those lines into the user's
 * language.
 */
export function localizeTrailingCards(
  message: string,
  copy: { cards?: unknown } | undefined,
  texts: Texts,
): string {
  if (texts.locale === 'en' || !Array.isArray(copy?.cards)) return message;
  const summaries = copy.cards.flatMap((card: unknown) => summaryOf(card, texts) ?? []);
  if (summaries.length === 0) return message;
  const ending = ['.', '']
    .map((stop) => summaries.map(({ english }) => english + stop).join('\n\n'))
    .find((variant) => message.endsWith(variant));
  if (ending === undefined) return message;
  return message.slice(0, -ending.length) + summaries.map(({ localized }) => localized).join('\n\n');
}
