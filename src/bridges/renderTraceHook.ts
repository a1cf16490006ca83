/**
 * Stands in for React's developer tools on page loads that are sampled for render tracing: React looks for them
 * only while it loads, and the tracing session comes later. So the host puts this before the document's first script.
 */
const sessionKey = Symbol.for('skev.render-trace.session');
const stubKey = Symbol.for('skev.render-trace.hook-stub');

interface TracedPage {
  __skevRenderTraceSampleRate?: unknown;
  __REACT_DEVTOOLS_GLOBAL_HOOK__?: object | null;
}

export function installRenderTraceHook(page: TracedPage): void {
  const sampleRate = page.__skevRenderTraceSampleRate;
  if (typeof sampleRate !== 'number' || !(sampleRate > 0 && sampleRate <= 1)) return;
  Object.defineProperty(page, sessionKey, { value: Object.freeze({ sampleRate }), configurable: true });
  // A real developer tool stays in charge.
  if (page.__REACT_DEVTOOLS_GLOBAL_HOOK__ != null) return;

  const renderers = new Map<number, unknown>();
  const ignore = () => {};
  const hook = {
    [stubKey]: true,
    renderers,
    supportsFiber: true,
    inject(renderer: unknown) {
      const id = renderers.size + 1;
      renderers.set(id, renderer);
      return id;
    },
    onScheduleFiberRoot: ignore,
    onCommitFiberRoot: ignore,
    onCommitFiberUnmount: ignore,
    onPostCommitFiberRoot: ignore,
  };
  Object.defineProperty(page, '__REACT_DEVTOOLS_GLOBAL_HOOK__', {
    value: hook,
    configurable: true,
    enumerable: true,
    writable: true,
  });
}

installRenderTraceHook(globalThis as TracedPage);
