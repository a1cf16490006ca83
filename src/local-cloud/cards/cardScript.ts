import { isKeyOf } from '../../foundation/validate/records.ts';
import type { Script, Turn } from '../scripted-bot/turn.ts';
import { fillWithCards } from './cardHistory.ts';
import { cardMessageOf } from './cardMessage.ts';
import { purchaseEntriesOf } from './purchase.ts';
import { type Scene, showcase } from './showcase.ts';

/** The cards come with the last update, once the list that they stand for is written. */
export async function sayWithCards(turn: Turn, message: ReturnType<typeof cardMessageOf>): Promise<void> {
  await turn.say(message.content, { pieces: 6 });
  const said = turn.ownLast();
  if (said) turn.transcript.update(said.id, { message });
}

async function reportPurchase(turn: Turn, scene: Scene): Promise<void> {
  for (const entry of purchaseEntriesOf(turn, scene)) {
    await turn.wait(150);
    turn.transcript.append(entry);
  }
}

export const cardScript =
  (sceneOf: (variant: string) => Scene): Script =>
  (turn) => {
    const [kind, ...variant] = (turn.rest.trim() || 'weather').split(/\s+/);
    const scene = sceneOf(variant.join(' '));
    if (kind === 'purchase') return reportPurchase(turn, scene);
    if (kind === 'history') return fillWithCards(turn, scene);
    if (isKeyOf(showcase, kind)) {
      const shown = showcase[kind](scene);
      return sayWithCards(turn, cardMessageOf([shown], shown.lead));
    }
    if (kind === 'bad') {
      const { line, card } = showcase.flights(scene);
      return sayWithCards(
        turn,
        cardMessageOf([showcase.weather(scene), { line, card: { ...card, offers: 'none' } }]),
      );
    }
    const kinds = [...Object.keys(showcase), 'purchase', 'bad'];
    return turn.say(`I know these cards: ${kinds.map((each) => `\`${each}\``).join(', ')}.`);
  };
