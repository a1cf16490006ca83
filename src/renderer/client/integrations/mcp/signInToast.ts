import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { KitToastNotice } from '../../../platform/app-kit/banner/KitToast.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import type { ToastEntry } from '../../notices/Toasts.tsx';
import { useClient } from '../../useClient.tsx';
import { text } from './messages.ts';
import type { SignInNews } from './signInNews.ts';
import { signInLine } from './signInTexts.ts';

export function useSignInToast(): ToastEntry | null {
  const texts = useTexts();
  const { ends } = useClient().connectorSignIns;
  const news = useStore(ends.news);
  if (!news) return null;
  const state = news.kind === 'problem' ? news.problem.status : news.note && 'noted';
  return { key: `sign-in-${news.name}-${state}`, notice: noticeOf(news, texts), onDismiss: ends.dismiss };
}

function noticeOf(news: SignInNews, texts: Texts): KitToastNotice {
  const { name } = news;
  if (news.kind === 'connected')
    return { kind: 'success', text: texts.say(text.isConnected, { name }), ...news.note };
  if (news.problem.status === 'timedOut')
    return { kind: 'info', text: texts.say(text.notConnectedYet, { name }) };
  return {
    kind: 'error',
    text: texts.say(text.couldNotConnect, { name }),
    description: signInLine(news.problem, texts),
  };
}
