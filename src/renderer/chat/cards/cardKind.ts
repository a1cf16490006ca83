import type { ComponentType } from 'react';
import type { CardKind, CardOfKind, ResultCard } from '../../../card-formats/resultCard.ts';

/** Addresses a card in stores, in answers, and for what opens from it. */
export interface CardPosition {
  agentId: string;
  sessionId: string;
  entryId: string;
  entryTimestampMs: number;
  cardIndex: number;
}

/** `ask`: its buttons prompt the Bot. `view`: only its links work. `inert`: it answers somebody else's prompt. */
export type CardMode = 'ask' | 'view' | 'inert';

interface CardState {
  mode: CardMode;
  /** A later card has the same subject. */
  isSuperseded: boolean;
}

export interface ResultCardProps<Kind extends CardKind> extends CardState {
  card: CardOfKind<Kind>;
  at: CardPosition;
}

/** All that a card's height may depend on, beside the card. */
export interface CardLayout extends CardState {
  widthPx: number;
  nowMs: number;
}

export interface CardKindParts<Kind extends CardKind> {
  view(): Promise<{ default: ComponentType<ResultCardProps<Kind>> }>;
  /** Runs before the view's code is there, so it imports no React and no styles. */
  height(card: CardOfKind<Kind>, layout: CardLayout): number;
  /** What the card reports on, such as an order. Only the last card of a kind and subject is current. */
  subject?(card: CardOfKind<Kind>): string;
  /** Whether this card continues an earlier one that offers flights. */
  follows?(card: CardOfKind<Kind>, earlier: ResultCard): boolean;
}
