import { useRender } from '@base-ui/react/use-render';
import { type ComponentProps, createContext, type ReactNode, use, useMemo, useState } from 'react';
import { classNames } from '../classNames.ts';
import { NumberFlowDigit } from './NumberFlowDigit.tsx';
import { NumberFlowSymbol } from './NumberFlowSymbol.tsx';
import { numberFlowSymbols } from './symbols.ts';

interface GroupValue {
  animated?: boolean;
  trend?: number | undefined;
}

const GroupContext = createContext<GroupValue>({});

/** Numbers that change together move the same way. */
export function NumberFlowGroup({ animated = true, trend, children }: GroupValue & { children: ReactNode }) {
  const group = useMemo(() => ({ animated, trend }), [animated, trend]);
  return <GroupContext value={group}>{children}</GroupContext>;
}

const defaultDurationMs = 600;
const defaultBleed = '0.2em';

export interface NumberFlowProps extends Omit<ComponentProps<'span'>, 'children'> {
  value: number;
  format?: Intl.NumberFormatOptions;
  locales?: Intl.LocalesArgument;
  animated?: boolean;
  /** 0 and above rolls upwards. Without it, digits roll as the number has changed. */
  trend?: number;
  /** For places whose digits stop below 9. */
  digits?: Readonly<Record<number, { max?: number }>>;
  /** In milliseconds. */
  duration?: number;
  /** How far rolling digits reach beyond their line. */
  bleed?: string;
  render?: useRender.RenderProp;
}

/** A number whose digits roll when it changes. */
export function NumberFlow({
  value,
  format,
  locales,
  animated,
  trend,
  digits,
  duration = defaultDurationMs,
  bleed = defaultBleed,
  render,
  ref,
  className,
  ...rest
}: NumberFlowProps) {
  const group = use(GroupContext);
  const direction = useDirection(value);
  const formatter = useFormatter(locales, format);
  const { text, slots } = useMemo(() => {
    const parts = formatter.formatToParts(value);
    return { text: parts.map((part) => part.value).join(''), slots: numberFlowSymbols(parts) };
  }, [formatter, value]);
  const [mounted] = useState(() => ({ value, keys: new Set(slots.map(({ key }) => key)) }));
  const isAnimated = animated ?? group.animated ?? true;
  const isEntering = (key: string) => isAnimated && value !== mounted.value && !mounted.keys.has(key);

  const shown = slots.map((slot) =>
    slot.kind === 'digit' ? (
      <NumberFlowDigit
        key={slot.key}
        digit={slot.digit}
        max={digits?.[slot.place]?.max ?? 9}
        trend={trend ?? group.trend ?? direction}
        animated={isAnimated}
        entering={isEntering(slot.key)}
        {...{ duration, bleed }}
      />
    ) : (
      <NumberFlowSymbol key={slot.key} text={slot.text} entering={isEntering(slot.key)} />
    ),
  );
  return useRender({
    defaultTagName: 'span',
    render,
    ref,
    props: {
      className: classNames('zellds-number', className),
      ...rest,
      children: (
        <>
          <span className="zellds-visually-hidden">{text}</span>
          <span aria-hidden className="zellds-number-row">
            {/* Gives the row its height and baseline while every digit rolls. */}
            <span className="zellds-number-strut">0</span>
            {shown}
          </span>
        </>
      ),
    },
  });
}

/** The direction of the last change. */
function useDirection(value: number): number {
  const [last, setLast] = useState({ value, direction: 0 });
  if (Object.is(last.value, value)) return last.direction;
  const direction = value < last.value ? -1 : 1;
  setLast({ value, direction });
  return direction;
}

/** Options are often written in place, and making a formatter is slow. */
function useFormatter(locales: Intl.LocalesArgument, format: Intl.NumberFormatOptions | undefined) {
  // A locale may be an object, of which JSON keeps nothing.
  const terms = JSON.stringify([String(locales), format]);
  const [made, setMade] = useState(() => ({ terms, formatter: new Intl.NumberFormat(locales, format) }));
  if (made.terms === terms) return made.formatter;
  const next = { terms, formatter: new Intl.NumberFormat(locales, format) };
  setMade(next);
  return next.formatter;
}
