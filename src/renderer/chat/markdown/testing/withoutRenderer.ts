import { act } from 'react';
import { onTestFinished } from 'vitest';
import type { Cell } from '../../../../foundation/resources/cell.ts';
import { markdownRenderer } from '../renderers.ts';

/** Unloads the renderer, which an earlier test may have loaded. Returns a function that brings it back. */
export async function withoutRenderer(): Promise<() => Promise<void>> {
  const module = await markdownRenderer.preload();
  const loaded = markdownRenderer.loaded as Cell<typeof module | null>;
  const bringBack = () => act(async () => loaded.set(module));
  loaded.set(null);
  onTestFinished(bringBack);
  return bringBack;
}
