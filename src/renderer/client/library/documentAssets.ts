import type { DocumentAsset } from '../../../contracts/host/library.ts';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import type { ModuleDeps } from '../clientModule.ts';

/** Leaves this much time to load the picture. */
const EXPIRY_MARGIN_MS = 60_000;

/** The addresses of the pictures in documents, which hold for a while only. */
export function createDocumentAssets({ desktop, clock }: Pick<ModuleDeps, 'desktop' | 'clock'>) {
  let known = new Map<string, DocumentAsset>();
  return {
    /** A name that the document doesn't have is left out. */
    async urlsFor(
      locator: DocumentLocator,
      names: readonly string[],
      groupChatId?: string,
    ): Promise<Map<string, string>> {
      // An answer that comes after a reset goes into a map that nobody reads any more.
      const assets = known;
      const keyOf = (name: string) =>
        JSON.stringify([locator.storeId, locator.documentId, groupChatId, name]);
      const stale = names.filter(
        (name) => (assets.get(keyOf(name))?.expiresAtMs ?? 0) - EXPIRY_MARGIN_MS <= clock.now(),
      );
      if (stale.length > 0) {
        const read = await desktop.getDocumentAssets({
          locator,
          names: stale,
          ...(groupChatId && { groupChatId }),
        });
        for (const name of stale) assets.delete(keyOf(name));
        for (const asset of read) assets.set(keyOf(asset.name), asset);
      }
      return new Map(
        names.flatMap((name) => assets.get(keyOf(name)) ?? []).map(({ name, url }) => [name, url]),
      );
    },
    reset() {
      known = new Map();
    },
  };
}
