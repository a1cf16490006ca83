import type { ComponentType } from 'react';

export interface TranscriptCardOptions {
  readonly icon?: string;
  /** Room for the card while its view loads. */
  readonly placeholderHeight: number;
  readonly frame?: 'message' | 'timeline';
}

export interface TranscriptCardDeclaration extends TranscriptCardOptions {
  readonly kind: 'transcript-card';
}

/** Cards get the properties of the frame around them, which differ from entry kind to entry kind. */
export type TranscriptCardView = ComponentType<never>;

const declarations = new WeakSet<object>();

/** The default export of a `card.ts`, whose folder names the kind and the type of entries that the card draws. */
export function declareTranscriptCard(options: TranscriptCardOptions): TranscriptCardDeclaration {
  const declaration = Object.freeze({ ...options, kind: 'transcript-card' as const });
  declarations.add(declaration);
  return declaration;
}

export const isTranscriptCardDeclaration = (value: unknown): value is TranscriptCardDeclaration =>
  typeof value === 'object' && value !== null && declarations.has(value);
