import type { Clock } from '../../../foundation/clock.ts';
import { createDebouncePolicy } from '../../../foundation/timing/debounce.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { photoSourceOf } from '../../avatars/photoSource.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { agentsInPaletteOrder } from './agentOrder.ts';
import { FIRST_BOTS } from './sectionLimits.ts';

export interface PaletteAvatarWarmer {
  accept(agents: readonly AgentRow[], pinnedIds: readonly string[]): void;
  /** Returns a function that disarms it. */
  arm(): () => void;
}

const identityOf = ({ id, avatarVersion, avatarDataUrl, avatarPhoto }: AgentRow) =>
  `${id}:${avatarVersion}:${avatarDataUrl?.length}:${avatarPhoto}`;

/** Loads the pictures of the Bots that the palette opens with, one at a time, so that they are there at once. */
export function createPaletteAvatarWarmer(clock: Clock, load: (url: string) => void): PaletteAvatarWarmer {
  const steps = createDelayPolicy({ name: 'tamb-palette-avatar-warm-step', delayMs: 0, clock });
  const restarts = createDebouncePolicy({ name: 'tamb-palette-avatar-warm', delayMs: 500, clock });
  let first: readonly AgentRow[] = [];
  let key = '';
  let restart: (() => void) | null = null;
  return {
    accept(agents, pinnedIds) {
      const next = agentsInPaletteOrder(agents, pinnedIds).slice(0, FIRST_BOTS);
      const nextKey = next.map(identityOf).join(' ');
      if (nextKey === key) return;
      [first, key] = [next, nextKey];
      restart?.();
    },
    arm() {
      let step: ReturnType<typeof steps.arm> | undefined;
      const warm = (index: number) => {
        step?.dispose();
        const url = photoSourceOf(first[index] ?? {});
        if (url) load(url);
        if (index + 1 < first.length) step = steps.arm(() => warm(index + 1));
      };
      const debounced = restarts.wrap(() => warm(0));
      restart = debounced;
      restart();
      return () => {
        restart = null;
        debounced.dispose();
        step?.dispose();
      };
    },
  };
}
