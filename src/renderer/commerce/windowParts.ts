import { useClient } from '../client/useClient.tsx';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { type WindowPart, windowPart } from '../platform/windowPart.ts';
import { CardPhotoHandoff } from './vault/photo-screening/CardPhotoHandoff.tsx';

export const windowParts: readonly WindowPart[] = [
  { Part: CardPhotoHandoff },
  windowPart({
    useShown() {
      const session = useStore(useClient().passkey.enrollment);
      return session && { step: session.step };
    },
    load: async () => (await import('./passkeys/PasskeyEnrollmentDialog.tsx')).PasskeyEnrollmentDialog,
  }),
];
