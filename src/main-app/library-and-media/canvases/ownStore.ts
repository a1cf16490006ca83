import { type BotClientDeps, botClient, requireMember } from '../../bot-services/clients/botClient.ts';
import { CanvasService } from './canvasPayloads.ts';

/** The store in which the signed-in user's own pages lie. */
export interface OwnStore {
  readId(): Promise<string>;
  /** For another account, and for another team. */
  forget(): void;
}

export function createOwnStore(deps: BotClientDeps): OwnStore {
  const { service, callOptions } = botClient(CanvasService, deps);
  let reading: Promise<string> | null = null;
  return {
    readId() {
      if (reading) return reading;
      const read = service()
        .listUserCanvases({ pageSize: 1 }, callOptions)
        .then(({ storeId }) => requireMember('ListUserCanvases', 'store', storeId));
      reading = read;
      read.catch(() => {
        if (reading === read) reading = null;
      });
      return read;
    },
    forget() {
      reading = null;
    },
  };
}
