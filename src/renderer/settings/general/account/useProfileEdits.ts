import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';

/** Changes of the user's profile, which reject with words for the user when they fail. */
export function useProfileEdits() {
  const say = useTranslate();
  const { auth } = useClient();
  const worded = (edit: Promise<void>) =>
    edit.catch((cause: unknown) => {
      throw new Error(say(text.notSaved), { cause });
    });
  return {
    saveName: (name: string) => worded(auth.updateName(name)),
    savePhoto(pngBase64: string) {
      const bytes = Uint8Array.from(atob(pngBase64), (character) => character.charCodeAt(0));
      return worded(auth.updateProfilePhoto({ contentType: 'image/png', bytes }));
    },
  };
}
