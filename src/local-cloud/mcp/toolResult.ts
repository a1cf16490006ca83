import type { MessageInitShape } from '@bufbuild/protobuf';
import type { CallToolResult, ReadResourceResult } from '@modelcontextprotocol/client';
import type { ReadTambMcpResourceResponseSchema } from '../../proto/duzaziru/v1/connectors_pb.js';
import type {
  McpResultSchema,
  McpToolResultContentItemSchema,
} from '../../proto/duzaziru/v1/mcp_calls_pb.js';

export type WireResult = MessageInitShape<typeof McpResultSchema>;
export type WireResource = MessageInitShape<typeof ReadTambMcpResourceResponseSchema>;
type Item = MessageInitShape<typeof McpToolResultContentItemSchema>;

const textItem = (text: string): Item => ({ content: { case: 'text', value: { text } } });

function itemOf(block: CallToolResult['content'][number]): Item {
  switch (block.type) {
    case 'text':
      return textItem(block.text);
    case 'image':
      return {
        content: {
          case: 'image',
          value: { data: Buffer.from(block.data, 'base64'), mimeType: block.mimeType },
        },
      };
    case 'resource':
      return textItem('text' in block.resource ? block.resource.text : block.resource.uri);
    default:
      return textItem(JSON.stringify(block));
  }
}

export const wireResultOf = (result: CallToolResult): WireResult => ({
  result: {
    case: 'success',
    value: {
      content: result.content.map(itemOf),
      isError: result.isError ?? false,
      ...(result.structuredContent !== undefined && { structuredContent: result.structuredContent as never }),
      ...(result._meta && { resultMeta: result._meta as never }),
    },
  },
});

export const wireResourceOf = ({ contents }: ReadResourceResult): WireResource => ({
  contents: contents.map(({ uri, mimeType, _meta, ...body }) => ({
    uri,
    ...(mimeType && { mimeType }),
    ...(_meta && { meta: _meta as never }),
    body:
      'text' in body
        ? { case: 'text', value: body.text }
        : { case: 'blob', value: Buffer.from(body.blob, 'base64') },
  })),
});
