import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';
import type { ShareRole } from './vocabulary.ts';

export const shareRoleLabel: Readonly<Record<ShareRole, MessageId>> = {
  owner: text.owner,
  manager: text.manager,
  collaborator: text.collaborator,
  viewer: text.viewer,
};

export const shareRoleDescription: Readonly<Record<ShareRole, MessageId>> = {
  owner: text.ownerDescription,
  manager: text.managerDescription,
  collaborator: text.collaboratorDescription,
  viewer: text.viewerDescription,
};
