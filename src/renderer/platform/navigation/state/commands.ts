import type { HistoryMode } from '../entrypointHandlers.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import type {
  FollowList,
  History,
  HistoryEntry,
  PendingOpen,
  Stacks,
  Tiles,
  TileVisibility,
} from './navigationState.ts';

export interface TilesetRemoval {
  readonly tilesetId: string;
  /** The user closed it, so going back to what it showed is a step. */
  readonly isClose: boolean;
}

/** `from` is a place in the history that is still on its way: the command counts from there. */
export type NavigationCommand =
  | {
      readonly kind: 'open' | 'push';
      readonly link: EntrypointLink;
      readonly history: HistoryMode;
      readonly from?: History;
    }
  | {
      readonly kind: 'pop';
      readonly link: EntrypointLink;
      readonly history: 'push';
      readonly from?: History;
    }
  | {
      readonly kind: 'close';
      readonly surface: string;
      readonly history: HistoryMode;
      readonly from?: History;
    }
  | { readonly kind: 'present'; readonly history: History }
  | { readonly kind: 'follow'; readonly cause: NavigationCommand }
  | { readonly kind: 'open-pending'; readonly surface: string; readonly pending: PendingOpen }
  | { readonly kind: 'cancel-pending'; readonly surface: string }
  | {
      readonly kind: 'prune-history';
      readonly history: History;
      readonly follow: Readonly<Record<string, FollowList>>;
      readonly idle: Stacks;
    }
  | {
      readonly kind: 'install-history';
      readonly entries: readonly HistoryEntry[];
      readonly target: number;
      readonly follow: Readonly<Record<string, FollowList>>;
    }
  | { readonly kind: 'forget-recent'; readonly surface: string; readonly link?: EntrypointLink }
  | {
      readonly kind: 'tiles';
      readonly tiles: TileVisibility;
      readonly removals: readonly TilesetRemoval[];
    }
  | { readonly kind: 'record-tiles'; readonly tiles: Tiles; readonly history?: HistoryMode }
  | {
      readonly kind: 'retarget-tiles';
      readonly from: string;
      readonly to: string;
      readonly tilesets: readonly string[];
    }
  | {
      readonly kind: 'rekey';
      readonly surface: string;
      readonly from: string;
      readonly to: string;
      readonly carried?: EntrypointLink | null;
    };

export class UnknownNavigationCommandError extends Error {
  override readonly name = 'UnknownNavigationCommandError';

  constructor(command: never) {
    super(`Unknown navigation command ${(command as { kind: string }).kind}`);
  }
}

/** The names by which styles choose the animation for a change of views. Empty for a change that nobody sees. */
export function transitionTypesOf(command: NavigationCommand, before: History): readonly string[] {
  switch (command.kind) {
    case 'open':
    case 'push':
      return [command.history];
    case 'pop':
    case 'close':
      return ['close'];
    case 'present':
      return [command.history.index < before.index ? 'back' : 'forward'];
    case 'follow':
      return transitionTypesOf(command.cause, before);
    case 'open-pending':
    case 'cancel-pending':
    case 'prune-history':
    case 'install-history':
    case 'forget-recent':
    case 'tiles':
    case 'record-tiles':
    case 'retarget-tiles':
    case 'rekey':
      return [];
    default:
      throw new UnknownNavigationCommandError(command);
  }
}
