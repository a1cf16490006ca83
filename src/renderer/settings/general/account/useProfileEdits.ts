import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';

/** Changes of the user's profile, which reject with words for the user when they fail. */
export function useProfileEdits() {
  const say = useTranslate();
  const { auth } = useClient();
  // The store keeps a failure in its state, where the next sign-in page would show it.
  const raising = async (edit: Promise<void>) => {
    await edit;
    const { error } = auth.snapshots.get();
    if (!error) return;
    auth.clearError();
    throw new Error(say(text.notSaved), { cause: error });
  };
  return {
    saveName: (name: string) => raising(auth.updateName(name)),
    savePhoto(pngBase64: string) {
      const bytes = Uint8Array.from(atob(pngBase64), (character) => character.charCodeAt(0));
      return raising(auth.updateProfilePhoto({ contentType: 'image/png', bytes }));
    },
  };
}
