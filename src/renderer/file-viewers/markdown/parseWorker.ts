import type { ParseReply, ParseRequest } from './parseCache.ts';
import { parseMarkdownInChunks } from './parseInChunks.ts';

addEventListener('message', ({ data }: MessageEvent<ParseRequest>) => {
  const reply = (message: ParseReply) => postMessage(message);
  for (const chunk of parseMarkdownInChunks(data.text)) reply({ kind: 'chunk', chunk });
  reply({ kind: 'done' });
});
