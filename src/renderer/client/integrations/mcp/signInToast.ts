import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import type { ToastEntry } from '../../notices/Toasts.tsx';
import { useClient } from '../../useClient.tsx';
import { text } from './messages.ts';
import { signInLine } from './signInTexts.ts';

export function useSignInToast(): ToastEntry | null {
  const texts = useTexts();
  const { ends } = useClient().connectorSignIns;
  const news = useStore(ends.news);
  if (!news) return null;
  const { name, problem } = news;
  return {
    key: `sign-in-${name}-${problem?.status}`,
    notice: problem
      ? {
          kind: 'error',
          text: texts.say(text.couldNotConnect, { name }),
          description: signInLine(problem, texts),
        }
      : { kind: 'success', text: texts.say(text.isConnected, { name }) },
    onDismiss: ends.dismiss,
  };
}
