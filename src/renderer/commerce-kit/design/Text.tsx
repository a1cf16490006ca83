import { type ComponentProps, createContext, type ElementType, use } from 'react';
import { classNames } from './classNames.ts';

export interface TextVariants {
  size?:
    | 'body'
    | 'headline1'
    | 'headline2'
    | 'lead'
    | 'subtext1'
    | 'subtext2'
    | 'subtext3'
    | 'title1'
    | 'title2'
    | 'title3'
    | 'title4'
    | 'inherit';
  weight?: 'regular' | 'medium' | 'bold' | 'heavy' | 'inherit';
  color?:
    | 'brand'
    | 'destructive'
    | 'inherit'
    | 'inverted'
    | 'on-color'
    | 'primary'
    | 'secondary'
    | 'success'
    | 'tertiary'
    | 'warning'
    | 'black'
    | 'white';
  align?: 'start' | 'center' | 'end' | 'justify';
  numberOfLines?: 1 | 2 | 3 | 4 | 5;
  whitespace?: 'normal' | 'pre-wrap';
  decoration?: 'line-through';
  fontStyle?: 'italic';
  overflowWrap?: 'anywhere' | 'break-word';
}

export type TextProps<Element extends ElementType = 'div'> = TextVariants & { as?: Element } & Omit<
    ComponentProps<Element>,
    keyof TextVariants | 'as'
  >;

const IsInText = createContext(false);

/** A block of text, or a run of it within another one. */
export function Text<Element extends ElementType = 'div'>(props: TextProps<Element>) {
  const {
    as,
    size = 'body',
    weight = 'regular',
    color = 'primary',
    align,
    numberOfLines,
    whitespace,
    decoration,
    fontStyle,
    overflowWrap,
    className,
    ...rest
  }: TextProps = props as TextProps;
  const isInText = use(IsInText);
  const Tag: ElementType = as ?? (isInText ? 'span' : 'div');
  const variants = { size, weight, color, align, lines: numberOfLines, whitespace, overflowWrap };
  const text = (
    <Tag
      className={classNames(
        'zellds-text',
        ...Object.entries(variants).map(([name, value]) => value && `zellds-text--${name}-${value}`),
        decoration && `zellds-text--${decoration}`,
        fontStyle && `zellds-text--${fontStyle}`,
        className,
      )}
      {...rest}
    />
  );
  return isInText ? text : <IsInText value>{text}</IsInText>;
}
