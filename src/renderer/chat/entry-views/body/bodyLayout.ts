import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { fileNameOfUrl } from '../reply-quote/replyPreview.ts';

export interface MessageAttachment {
  url: string;
  name?: string;
  byteSize?: number;
}

export interface MessageBody {
  content: string;
  isStreaming?: boolean;
  images?: readonly MessageAttachment[];
  attachments?: readonly MessageAttachment[];
}

export interface MessageBodyLayout {
  isThinking: boolean;
  attached: Record<'images' | 'files', readonly MessageAttachment[] | null> | null;
  hasProse: boolean;
  isImageOnly: boolean;
  isMediaOnly: boolean;
}

const ONLY_IMAGES = /^\s*(?:!\[[^\]\n]{0,500}\]\([^)\n]{1,2000}\)\s*){1,20}$/;

export function messageBodyLayoutOf({
  content,
  isStreaming = false,
  ...lists
}: MessageBody): MessageBodyLayout {
  const isThinking = isStreaming && content === '';
  const shown = (list: MessageBody['images']) => (list?.length && !isThinking ? list : null);
  const [images, files] = [shown(lists.images), shown(lists.attachments)];
  const attached = images || files ? { images, files } : null;
  const isImageOnly = ONLY_IMAGES.test(content);
  return {
    isThinking,
    attached,
    hasProse: attached === null || /\S/.test(content),
    isImageOnly,
    isMediaOnly: attached === null && isImageOnly,
  };
}

/** A payload's lists come unchecked. */
export const readAttachments = (list: readonly unknown[]): MessageAttachment[] =>
  list.flatMap((item) => {
    if (!isUnknownRecord(item) || typeof item.url !== 'string') return [];
    const { url, name, byteSize } = item;
    return {
      url,
      name: typeof name === 'string' ? name : undefined,
      byteSize: typeof byteSize === 'number' ? byteSize : undefined,
    };
  });

/** Files of one name are numbered from 1, in their order. */
export function attachmentNamesOf(
  attachments: readonly MessageAttachment[],
): { name: string; sameNameNumber?: number }[] {
  const names = attachments.map(({ name, url }) => name || fileNameOfUrl(url));
  const places = Map.groupBy(names.keys(), (index) => names[index]);
  return names.map((name, index) => {
    const same = places.get(name) ?? [];
    return same.length > 1 ? { name, sameNameNumber: same.indexOf(index) + 1 } : { name };
  });
}
