import { FIBER_CAP, type Fiber, isFiber } from './fibers.ts';
import { createPassiveEffectTimer } from './passiveEffects.ts';

export type CommitPriority = 'immediate' | 'user-blocking' | 'normal' | 'idle';

/** React's numbers for how urgent a change was. */
const PRIORITIES: Readonly<Record<number, CommitPriority>> = {
  1: 'immediate',
  2: 'user-blocking',
  3: 'normal',
  4: 'normal',
  5: 'idle',
};

export interface EffectTiming {
  phase: 'layout' | 'passive';
  fiber: Fiber;
  startMs: number;
  endMs: number;
  selfMs: number;
}

export interface Collector {
  commit(tree: Fiber, priority: CommitPriority): void;
  postCommit(): void;
  effect(timing: EffectTiming): void;
}

type HookFunction = (...args: unknown[]) => unknown;
type Hook = Partial<Record<string, unknown>>;

export interface HookStats {
  /** Failures of a developer's own tool. */
  previousHookFailures: number;
  collectorFailures: number;
  lastError: string | null;
}

export interface InstalledHook {
  /** `augmented`: a developer's tool listens, too. */
  mode: 'installed' | 'augmented';
  dispose(): void;
}

export interface TracedPage {
  __REACT_DEVTOOLS_GLOBAL_HOOK__?: object | null;
}

const stubKey = Symbol.for('skev.render-trace.hook-stub');

/** Listens to what React tells its developer tools. Whatever fails here, React's commit goes on. */
export function installFrameworkHook(
  page: TracedPage,
  collector: Collector,
  stats: HookStats,
): InstalledHook {
  const found = page.__REACT_DEVTOOLS_GLOBAL_HOOK__ as Hook | null | undefined;
  const hook: Hook = found ?? { renderers: new Map(), supportsFiber: true, inject: () => 1 };
  if (!found)
    Object.defineProperty(page, '__REACT_DEVTOOLS_GLOBAL_HOOK__', { value: hook, configurable: true });
  const mode = found && !(stubKey in found) ? 'augmented' : 'installed';
  let isLive = true;

  const attempt = (counter: 'previousHookFailures' | 'collectorFailures', run: () => void) => {
    try {
      run();
    } catch (error) {
      stats[counter]++;
      stats.lastError = error instanceof Error ? error.name : typeof error;
    }
  };
  const wrap = (name: string, collect: HookFunction) => {
    const previous = hook[name];
    const wrapper: HookFunction = (...args) => {
      if (typeof previous === 'function')
        attempt('previousHookFailures', () => Reflect.apply(previous, hook, args));
      if (isLive) attempt('collectorFailures', () => collect(...args));
    };
    hook[name] = wrapper;
    return () => {
      if (hook[name] === wrapper) hook[name] = previous;
    };
  };

  const timePassiveEffects = createPassiveEffectTimer({
    fiberCap: FIBER_CAP,
    now: () => performance.now(),
    // Also tells a developer's tool that listens there.
    note(fiber, startMs, endMs) {
      const tell = hook['onSkevComponentEffect'];
      if (isLive && typeof tell === 'function')
        Reflect.apply(tell, hook, ['passive', fiber, startMs, endMs, endMs - startMs]);
    },
  });

  const restores = [
    wrap('onCommitFiberRoot', (_, root, priority) => {
      const tree = (root as { current?: unknown } | null)?.current;
      const known = typeof priority === 'number' ? PRIORITIES[priority] : undefined;
      if (!isFiber(tree)) return;
      timePassiveEffects(tree);
      collector.commit(tree, known ?? 'normal');
    }),
    wrap('onPostCommitFiberRoot', () => collector.postCommit()),
    wrap('onSkevComponentEffect', (phase, fiber, startMs, endMs, selfMs) => {
      const areTimes = [startMs, endMs, selfMs].every(Number.isFinite);
      if ((phase === 'layout' || phase === 'passive') && isFiber(fiber) && areTimes)
        collector.effect({ phase, fiber, startMs, endMs, selfMs } as EffectTiming);
    }),
  ];
  return {
    mode,
    dispose() {
      isLive = false;
      for (const restore of restores) restore();
    },
  };
}
