import type { ComponentPropsWithRef } from 'react';
import { fileIconForPath, semanticColorVar } from '../../platform/ui-kit/file-types/fileTypeIcons.ts';
import { composeStyle, type RootStyle } from '../../platform/ui-kit/styling/composeStyle.ts';
import './fileTypeGlyph.css';

export interface FileTypeGlyphProps
  extends Pick<
    ComponentPropsWithRef<'span'>,
    'className' | 'title' | 'aria-label' | 'aria-hidden' | 'style' | 'ref'
  > {
  /** A file's name or path. */
  name: string;
  size?: 'sm' | 'base' | 'lg' | number;
  rootStyle?: RootStyle;
}

export function FileTypeGlyph({
  name,
  size = 'base',
  className,
  rootStyle,
  style,
  ...rest
}: FileTypeGlyphProps) {
  const { char, glyphScale, semanticColor } = fileIconForPath(name);
  const label = rest['aria-label'];
  const glyph = {
    '--seti-content': `"${char}"`,
    '--seti-glyph-scale': glyphScale,
    '--icon-size': typeof size === 'number' ? `${size}px` : undefined,
    color: semanticColorVar(semanticColor),
  };
  return (
    <span
      {...rest}
      {...composeStyle({ rootClass: 'ui-seti', styles: [glyph, rootStyle], className, style })}
      role="img"
      data-size={typeof size === 'number' ? undefined : size}
      aria-hidden={rest['aria-hidden'] ?? (label ? undefined : true)}
      title={rest.title ?? label}
    />
  );
}
