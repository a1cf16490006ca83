import { agentId, flag, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcNullable, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { forPerson, inBackground } from '../methodDeclaration.ts';
import type { RosterRow } from '../pageEvents.ts';

/** Both are null for a Bot without a picture. */
export interface AvatarPicture {
  dataUrl: string | null;
  version: string | null;
}

export const avatarMethods = {
  getAgentAvatar: inBackground<AvatarPicture>({ servedBy: 'box' }).args({ id: agentId }),
  getAgentNotificationAvatar: inBackground<AvatarPicture>({ servedBy: 'box' }).args({ id: agentId }),
  setAgentAvatarBytes: forPerson<RosterRow>({ servedBy: 'box' }).args({
    id: agentId,
    /** Null takes the picture away. */
    pngBase64: rpcNullable(text),
    serverHoldsPicture: rpcOptional(flag),
  }),
  /** Answers with a data URL. */
  generateAgentAvatarImage: forPerson<string>().args({ description: text }),
};
