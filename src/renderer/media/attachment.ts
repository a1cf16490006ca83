import { isShownByPages } from '../../foundation/images/shownByPages.ts';
import { type FileKind, fileKindOf, mediaTypeOf } from '../../foundation/model/files/fileKinds.ts';

/** A file in a conversation, as far as its entry tells. */
export interface Attachment {
  /** A path or an address. */
  source: string;
  name: string;
  kind: FileKind;
  alt?: string | undefined;
  width?: number | undefined;
  height?: number | undefined;
  byteSize?: number | undefined;
  /** The entry that is this file and nothing else. */
  entryId?: string | undefined;
}

/** Pictures and films are tiles; other files are chips. */
export const isTile = ({ kind }: Attachment): boolean => kind === 'image' || kind === 'video';

export const isOnTheWeb = (source: string): boolean => /^https?:\/\//i.test(source);

/** Whether a picture is of a kind that pages can't show, such as HEIC. Trying again won't help then. */
export const needsOtherProgram = (source: string): boolean =>
  fileKindOf(source) === 'image' && !isShownByPages(mediaTypeOf(source));

/** Files with the same name are numbered from 1, in their order. */
export function sameNameNumbersOf(attachments: readonly Pick<Attachment, 'name'>[]): (number | undefined)[] {
  const places = Map.groupBy(attachments.keys(), (index) => attachments[index]?.name);
  return attachments.map(({ name }, index) => {
    const same = places.get(name) ?? [];
    return same.length > 1 ? same.indexOf(index) + 1 : undefined;
  });
}
