import { create } from '@bufbuild/protobuf';
import {
  type McpImageContent,
  type McpResult,
  McpSuccessSchema,
  type McpToolResultContentItem,
  McpToolResultContentItemSchema,
} from '../../../proto/duzaziru/v1/mcp_calls_pb.js';
import { reportMcpFailure } from '../reportMcpFailure.ts';

export type ResultImage = Pick<McpImageContent, 'data' | 'mimeType'>;
/** Answers where the image lies now. */
export type PersistImage = (image: ResultImage) => Promise<string | undefined>;
/** The originals of images that were made smaller for the Bot, by their index among the result's images. */
export type FullImages = ReadonlyMap<number, ResultImage>;

export const textItem = (text: string): McpToolResultContentItem =>
  create(McpToolResultContentItemSchema, { content: { case: 'text', value: { text } } });

/** Stores a result's images, and adds a text after each that says where it is. */
export async function persistToolResultImages(
  answer: McpResult,
  persist: PersistImage,
  fullImages: FullImages = new Map(),
): Promise<McpResult> {
  const { result } = answer;
  if (result.case !== 'success' || !result.value.content.some(({ content }) => content.case === 'image'))
    return answer;

  const content: McpToolResultContentItem[] = [];
  let place = 0;
  for (const item of result.value.content) {
    content.push(item);
    if (item.content.case !== 'image') continue;
    const image = item.content.value;
    const full = fullImages.get(place++);
    if (image.data.length === 0) continue;
    const location = await storeFirst(full ? [full, image] : [image], persist);
    if (location) content.push(textItem(`The image above is stored at ${location}`));
  }
  const { isError, structuredContent, mcpAppDocument } = result.value;
  const value = create(McpSuccessSchema, { content, isError, structuredContent, mcpAppDocument });
  return { ...answer, result: { case: 'success', value } };
}

async function storeFirst(images: readonly ResultImage[], persist: PersistImage) {
  for (const image of images) {
    try {
      const location = await persist(image);
      if (location) return location;
    } catch (error) {
      reportMcpFailure('image-persist', error);
    }
  }
  return undefined;
}
