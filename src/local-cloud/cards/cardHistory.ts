import type { Turn } from '../scripted-bot/turn.ts';
import { cardMessageOf } from './cardMessage.ts';
import { purchaseEntriesOf } from './purchase.ts';
import { type Scene, showcase } from './showcase.ts';

const CARDS = 500;
const STEP_MS = 60_000;

/** Replaces the conversation with cards of all kinds in turn. The variant `plain` has their prose only. */
export function fillWithCards(turn: Turn, scene: Scene): void {
  const { transcript } = turn;
  const usual = { ...scene, variant: '' };
  const makers = [
    ...Object.values(showcase).map((show) => () => [
      { kind: 'send-message', message: cardMessageOf([show(usual)]) },
    ]),
    () => purchaseEntriesOf(turn, usual),
  ];
  transcript.clear();
  for (let index = 0; index < CARDS; index++) {
    const timestampMs = scene.nowMs - (CARDS - index) * STEP_MS;
    for (const entry of makers[index % makers.length]!()) {
      const isPlain = scene.variant === 'plain' && 'message' in entry;
      transcript.append({
        ...entry,
        timestampMs,
        ...(isPlain && { message: { ...entry.message, cards: undefined } }),
      });
    }
  }
}
