import { type BotClientDeps, botClient } from '../../bot-services/clients/botClient.ts';
import { CanvasService } from './canvasPayloads.ts';

/** The store in which the signed-in user's own pages lie. */
export interface OwnStore {
  /** Empty for a user who has none yet. */
  readId(): Promise<string>;
  /** For a change of account or team. */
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
        .then(({ storeId, canvases }) => storeId || (canvases[0]?.storeId ?? ''));
      reading = read;
      const forget = () => {
        if (reading === read) reading = null;
      };
      // The user may get a store at any time.
      read.then((id) => id || forget(), forget);
      return read;
    },
    forget() {
      reading = null;
    },
  };
}
