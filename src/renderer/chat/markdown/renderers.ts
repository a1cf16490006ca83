import { lazyModule } from '../../platform/lazyModule.tsx';

/** The parser stays out of the chat's first paint. */
export const markdownRenderer = lazyModule(async () => {
  const [blocks, inline] = await Promise.all([
    import('./TranscriptMarkdown.tsx'),
    import('./TranscriptInlineMarkdown.tsx'),
  ]);
  return { ...blocks, ...inline };
});
