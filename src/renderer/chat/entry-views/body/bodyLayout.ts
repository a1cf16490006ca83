import type { Attachment } from '../../../media/attachment.ts';

export interface MessageBody {
  content: string;
  isStreaming?: boolean;
  images?: readonly Attachment[];
  attachments?: readonly Attachment[];
}

export interface MessageBodyLayout {
  isThinking: boolean;
  attached: Record<'images' | 'files', readonly Attachment[] | null> | null;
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
