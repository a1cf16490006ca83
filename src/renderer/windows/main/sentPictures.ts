import type { ImageTarget } from '../../chat/composer/markup/markupStore.ts';
import type { MarkedImage } from '../../client/answers/imageMarks.ts';
import type { Client } from '../../client/client.ts';
import { logicalNonceOf } from '../../client/transcript/nonces.ts';

/**
 * A picture can be marked while it is still on its way to the Bot. Once it has arrived, its file lies under another path,
 * and the first one is gone.
 */
export function createSentPictures({ conversationFor, stagedSources }: Client['transcript']) {
  /** By the path at which the picture was marked: which file of which send it is. */
  const places = new Map<string, { nonce: string; index: number }>();
  const filesOf = (agentId: string) =>
    conversationFor(agentId)
      .get()
      .entries.flatMap((entry) =>
        entry.kind === 'user-attachment' && entry.clientNonce !== undefined
          ? { path: entry.file_path, nonce: logicalNonceOf(entry.clientNonce) }
          : [],
      );
  const pathOf = ({ scope, source }: ImageTarget): string => {
    const place = places.get(source);
    const files = place ? filesOf(scope).filter(({ nonce }) => nonce === place.nonce) : [];
    return files[place?.index ?? 0]?.path ?? source;
  };
  return {
    pathOf,
    /** To be called while its row is there. */
    note({ scope, source }: ImageTarget): void {
      const files = filesOf(scope);
      const file = files.find(
        ({ path }) => path === source || stagedSources.stagedSourceFor(path) === source,
      );
      if (!file) return;
      const ofSend = files.filter(({ nonce }) => nonce === file.nonce);
      places.set(source, { nonce: file.nonce, index: ofSend.indexOf(file) });
    },
    /** The same list when all are where they were. */
    withNewPaths(agentId: string, images: readonly MarkedImage[]): readonly MarkedImage[] {
      const moved = images.map(({ source }) => pathOf({ scope: agentId, source }));
      if (images.every(({ source }, index) => source === moved[index])) return images;
      const marks = Map.groupBy(images, (_, index) => moved[index]!);
      return [...marks].map(([source, same]) => ({ source, marks: same.flatMap((image) => image.marks) }));
    },
  };
}
