import type { HostCore } from '../../../main-core/hostCore.ts';
import { fenceAccount, type FencingSettings } from '../../accounts/accountFence.ts';
import type { BotClientDeps } from '../../bot-services/clients/botClient.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { createDocumentsApi } from './documentsApi.ts';

export interface DocumentDeps extends BotClientDeps {
  core: Pick<HostCore, 'emitToPages' | 'clock'> & { settings: FencingSettings };
}

type Served =
  'getDocument' | 'getDocumentEditRight' | 'saveDocument' | 'setDocumentVisibility' | 'getDocumentAssets';

export interface Documents {
  handlers: Pick<MainEdgeHandlers, Served>;
  /** For when the account or its team changes. */
  forget(): void;
}

/** Texts that Bots write for the user, and that both may change. */
export function startDocuments(deps: DocumentDeps): Documents {
  const { core } = deps;
  const api = createDocumentsApi(deps);

  async function forAccount<Answer>(call: () => Promise<Answer>): Promise<Answer> {
    const account = fenceAccount(core.settings);
    const answer = await call();
    account.requireHere();
    return answer;
  }

  return {
    handlers: {
      getDocument: ({ locator, groupChatId }) => forAccount(() => api.getDocument(locator, groupChatId)),
      getDocumentEditRight: ({ locator }) => forAccount(() => api.getDocumentEditRight(locator)),
      async saveDocument({ locator, source, revision }) {
        const saved = await forAccount(() => api.saveDocument(locator, source, revision));
        const title = saved.kind === 'saved' ? saved.title.trim() : '';
        if (title !== '') {
          const page = { kind: 'document', ...locator } as const;
          core.emitToPages('page-title-changed', { page, title, atMs: core.clock.now() });
        }
        return saved;
      },
      setDocumentVisibility: ({ locator, visibility }) =>
        forAccount(() => api.setDocumentVisibility(locator, visibility)),
      getDocumentAssets: ({ locator, names, groupChatId }) =>
        forAccount(() => api.getDocumentAssets(locator, names, groupChatId)),
    },
    forget: api.forget,
  };
}
