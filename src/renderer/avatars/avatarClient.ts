import { createContext } from 'react';
import type { CellView } from '../../foundation/resources/cell.ts';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import type { BotPerson } from '../../contracts/host/serverRoster.ts';
import type { DesktopClient } from '../client/transport/desktopClient.ts';
import type { CharacterRecord } from '../../foundation/model/bots/botLooks.ts';
import { useRequiredContext } from '../platform/ui-kit/state/requiredContext.ts';
import type { Photographed } from './photoSource.ts';

/** What avatars read of a row of the roster. */
export interface AvatarAgent extends CharacterRecord, Photographed {
  isGroup?: boolean | undefined;
  memberIds?: readonly string[] | undefined;
  /** People in the group, if it isn't the user's alone. */
  people?: readonly RoomPerson[] | undefined;
  isRunning?: boolean | undefined;
  isComposingMessage?: boolean | undefined;
  awaitingUserResponse?: object | null | undefined;
}

export type RoomPerson = Pick<BotPerson, 'displayName' | 'isViewer' | 'userId'> & Photographed;

export interface AvatarAuth {
  status: AuthStatus;
  avatarDataUrl: string | null;
}

/** What avatars need of the client. */
export interface AvatarClient {
  roster: { snapshots: CellView<{ agentsById: ReadonlyMap<string, AvatarAgent> }> };
  auth: { snapshots: CellView<AvatarAuth> };
  desktop: Pick<DesktopClient, 'pickAvatarFile' | 'generateAgentAvatarImage'>;
}

/** Provided by the root of each window. */
export const AvatarClientContext = createContext<AvatarClient | null>(null);

export const useAvatarClient = (part: string): AvatarClient =>
  useRequiredContext(AvatarClientContext, part, 'AvatarClientContext');
