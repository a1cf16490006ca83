import {
  cloneElement,
  createContext,
  createElement,
  Fragment,
  type ReactElement,
  type ReactNode,
  use,
  useMemo,
  useSyncExternalStore,
} from 'react';
import type { MessageValues } from '../../../foundation/messages/compiledMessage.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { CommerceI18n, Translate } from './i18n.ts';
import { fromPromise, fromResolved, type PromiseWrapper, readPromiseWrapper } from './promiseWrapper.ts';

interface StartingI18n {
  instance: CommerceI18n;
  initialized: Promise<unknown>;
}

const TranslationContext = createContext<PromiseWrapper<CommerceI18n> | null>(null);
/** One for each instance: a view that suspends must find the same promise when it tries again. */
const starting = new WeakMap<CommerceI18n, PromiseWrapper<CommerceI18n>>();

function initializingTranslation({ instance, initialized }: StartingI18n): PromiseWrapper<CommerceI18n> {
  const known = starting.get(instance) ?? fromPromise(initialized.then(() => instance));
  starting.set(instance, known);
  return known;
}

export function TranslationProvider({
  i18n,
  children,
}: {
  i18n: CommerceI18n | StartingI18n;
  children: ReactNode;
}): ReactNode {
  const wrapper = useMemo(() => {
    const instance = 'instance' in i18n ? i18n.instance : i18n;
    if (instance.isInitialized) return fromResolved(instance);
    if ('instance' in i18n) return initializingTranslation(i18n);
    throw new Error(
      'TranslationProvider: pass { instance, initialized } for an instance that is still initializing',
    );
  }, [i18n]);
  return <TranslationContext value={wrapper}>{children}</TranslationContext>;
}

function useTexts() {
  const wrapper = use(TranslationContext);
  if (!wrapper) throw new Error('useTranslation requires a <TranslationProvider> ancestor');
  const i18n = readPromiseWrapper(wrapper);
  return { i18n, texts: useSyncExternalStore(i18n.texts.subscribe, i18n.texts.get) };
}

/** Suspends the view until the language is there. */
export function useTranslation(): { t: Translate; i18n: CommerceI18n } {
  const { i18n, texts } = useTexts();
  return { t: texts.say, i18n };
}

/** A text with elements in it, side by side: `{ 0: <b /> }` stands for `<0>…</0>`. Values are never read as tags. */
export function Trans({
  id,
  values,
  components,
}: {
  id: MessageId;
  values?: MessageValues;
  components: Readonly<Record<number, ReactElement>>;
}): ReactNode {
  const nodes: ReactNode[] = [];
  let open: { element: ReactElement; content: string[] } | null = null;
  for (const { text, isOurs } of useTexts().texts.partsOf(id, values)) {
    for (const piece of isOurs ? text.split(/(<\/?\d+>)/) : [text]) {
      const [, isClosing, index] = (isOurs && /^<(\/?)(\d+)>$/.exec(piece)) || [];
      const element = components[Number(index)];
      if (index === undefined) (open?.content ?? nodes).push(piece);
      else if (!isClosing && element) open = { element, content: [] };
      else if (open) {
        nodes.push(cloneElement(open.element, undefined, ...open.content));
        open = null;
      }
    }
  }
  return createElement(Fragment, undefined, ...nodes);
}
