import type { HostCore } from '../../../main-core/hostCore.ts';
import type { BotClientDeps } from '../../bot-services/clients/botClient.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { createDocumentsApi } from './documentsApi.ts';

export interface DocumentDeps extends BotClientDeps {
  core: Pick<HostCore, 'emitToPages' | 'clock'>;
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

  return {
    handlers: {
      getDocument: ({ locator, groupChatId }) => api.getDocument(locator, groupChatId),
      getDocumentEditRight: ({ locator }) => api.getDocumentEditRight(locator),
      async saveDocument({ locator, source, revision }) {
        const saved = await api.saveDocument(locator, source, revision);
        const title = saved.kind === 'saved' ? saved.title.trim() : '';
        if (title !== '') {
          const page = { kind: 'document', ...locator } as const;
          core.emitToPages('page-title-changed', { page, title, atMs: core.clock.now() });
        }
        return saved;
      },
      setDocumentVisibility: ({ locator, visibility }) => api.setDocumentVisibility(locator, visibility),
      getDocumentAssets: ({ locator, names, groupChatId }) =>
        api.getDocumentAssets(locator, names, groupChatId),
    },
    forget: api.forget,
  };
}
