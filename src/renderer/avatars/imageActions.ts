import { type AvatarClient, useAvatarClient } from './avatarClient.ts';

/** Where a Bot's picture can come from. */
export interface AvatarImageActions {
  pickFile: AvatarClient['desktop']['pickAvatarFile'];
  generateImage: AvatarClient['desktop']['generateAgentAvatarImage'];
}

const made = new WeakMap<AvatarClient, AvatarImageActions>();

/** The same object for everyone who asks, so that it can be an effect's dependency. */
export function useAvatarImageActions(): AvatarImageActions {
  const client = useAvatarClient('The choice of a picture');
  const kept = made.get(client);
  if (kept) return kept;
  const { desktop } = client;
  const actions: AvatarImageActions = {
    pickFile: (...args) => desktop.pickAvatarFile(...args),
    generateImage: (...args) => desktop.generateAgentAvatarImage(...args),
  };
  made.set(client, actions);
  return actions;
}
