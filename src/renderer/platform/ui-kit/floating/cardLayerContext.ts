import type { PreviewCard } from '@base-ui/react/preview-card';
import { createContext, type ReactNode } from 'react';
import type { CardOwner } from './cardOwner.ts';
import type { PlacementOptions } from './placement.ts';

/** What a trigger puts into the card. */
export interface CardPayload {
  content: ReactNode;
  contentKey: string;
  triggerId: string;
}

export interface CardLayerOptions extends Partial<PlacementOptions> {
  /** Shows the card of the trigger with this target, whatever the pointer does. */
  controlledTargetId?: string | undefined;
  /** Closes the card when its trigger scrolls. */
  dismissOnScroll?: boolean;
  onCloseWithFocusInside?: () => void;
  /** Lets Escape close what lies around the triggers too. */
  triggerEscapeBubbles?: boolean;
}

export interface CardLayer extends CardLayerOptions {
  handle: PreviewCard.Handle<CardPayload>;
  owner: CardOwner;
}

export const CardLayerContext = createContext<CardLayer | null>(null);

/** Marks a trigger whose card may not open. */
export const suppressedAttribute = 'data-preview-card-layer-trigger-suppressed';
