import { unreachable } from '../../../foundation/errors/unreachable.ts';
import { type MarketplaceTarget, marketplaceTargetKey } from './model/targets.ts';

export type Pane = { kind: 'browse' | 'manage' } | { kind: 'detail'; target: MarketplaceTarget };

export const paneKey = (pane: Pane): string =>
  pane.kind === 'detail' ? `${pane.target.kind}:${marketplaceTargetKey(pane.target)}` : pane.kind;

/** The panes that the user has gone through, the shown one last, and what the search field then holds. */
export interface PaneStack {
  panes: readonly [Pane, ...Pane[]];
  draft: string;
}

export type PaneStep =
  /** Lays a page over the shown one. */
  | { kind: 'push'; target: MarketplaceTarget }
  /** Starts again at one of the places that are listed beside the panes. */
  | { kind: 'go'; pane: Pane }
  | { kind: 'back' }
  /** The pane's subject is gone. If the user has gone on from there, they stay where they are. */
  | { kind: 'gone'; pane: Pane };

export const shownPane = ({ panes }: PaneStack): Pane => panes.at(-1)!;

const isPlace = (pane: Pane) => pane.kind !== 'detail' || pane.target.kind === 'category-filter';

/** The place beside the panes from which the user reached the shown pane. */
export const placeOf = ({ panes }: PaneStack): Pane | undefined => panes.findLast(isPlace);

export const isSearch = (pane: Pane): boolean => pane.kind === 'detail' && pane.target.kind === 'search';

const queryOf = (pane: Pane): string =>
  pane.kind === 'detail' && pane.target.kind === 'search' ? pane.target.query : '';

export const stackFrom = (pane: Pane): PaneStack => ({ panes: [pane], draft: queryOf(pane) });

export function nextStack(stack: PaneStack, step: PaneStep): PaneStack {
  const [first, ...others] = stack.panes;
  switch (step.kind) {
    case 'push': {
      const pane: Pane = { kind: 'detail', target: step.target };
      const isSame = paneKey(pane) === paneKey(shownPane(stack));
      const below = isSame ? stack.panes.slice(0, -1) : stack.panes;
      return { panes: [...below, pane] as unknown as PaneStack['panes'], draft: queryOf(pane) };
    }
    case 'go':
      return step.pane.kind === 'detail'
        ? { panes: [{ kind: 'browse' }, step.pane], draft: '' }
        : stackFrom(step.pane);
    case 'back': {
      const left = shownPane(stack);
      if (others.length === 0) return { panes: [{ kind: 'browse' }], draft: '' };
      const panes: PaneStack['panes'] = [first, ...others.slice(0, -1)];
      const target = left.kind === 'detail' ? left.target : null;
      // The search that led to a category goes on; one that the user leaves is over.
      const draft =
        target?.kind === 'category-filter' && target.fromQuery ? target.fromQuery : queryOf(panes.at(-1)!);
      return { panes, draft };
    }
    case 'gone':
      return paneKey(step.pane) === paneKey(shownPane(stack)) ? nextStack(stack, { kind: 'back' }) : stack;
    default:
      return unreachable(step);
  }
}
