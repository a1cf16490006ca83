import type { ComponentType } from 'react';
import type { CardKind } from '../../../../card-formats/resultCard.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { lazyComponent } from '../../../platform/lazyModule.tsx';
import type { CardKindParts, ResultCardProps } from '../cardKind.ts';
import { partsOfKind } from '../cardKinds.ts';
import { CardPlaceholder } from './CardSlot.tsx';
import { cardStackOf } from './cardStack.ts';

interface CardView {
  View: ComponentType<ResultCardProps<CardKind>>;
  preload(): Promise<void>;
}

const views = new Map<CardKind, CardView>();

function createView({ view }: CardKindParts<CardKind>): CardView {
  const { preload, component } = lazyComponent(view, 'card-view');
  return { preload, View: component((module) => module.default, CardPlaceholder) };
}

export function cardViewOf(kind: CardKind): CardView | undefined {
  const parts = partsOfKind(kind);
  if (parts && !views.has(kind)) views.set(kind, createView(parts));
  return views.get(kind);
}

export function preloadCardViews(entries: readonly TranscriptEntry[]): void {
  const kinds = new Set(entries.flatMap((entry) => cardStackOf(entry)?.cards.map(({ kind }) => kind) ?? []));
  for (const kind of kinds) void cardViewOf(kind)?.preload();
}
