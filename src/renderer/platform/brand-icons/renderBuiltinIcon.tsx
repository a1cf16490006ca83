import type { ReactElement } from 'react';
import { GoogleIcon } from '../ui-kit/icon/brand.tsx';
import { Icon } from '../ui-kit/icon/Icon.tsx';
import { lazyModule } from '../lazyModule.tsx';
import type { BuiltinIcon } from './builtinIcons.ts';

const drawings = lazyModule(() => import('./brandPaths.ts'));

/** Keeps its room until the drawings are there. */
function BrandPath({ brand }: { brand: string }) {
  return <path d={drawings.useModule()?.brandPaths.get(brand)} />;
}

export function renderBuiltinIcon(icon: BuiltinIcon, color: string | undefined, size: number): ReactElement {
  const frame = { width: size, height: size, viewBox: '0 0 24 24', 'aria-hidden': true } as const;
  switch (icon.kind) {
    case 'brand':
      return (
        <svg {...frame} fill={color ?? 'currentColor'}>
          <BrandPath brand={icon.brand} />
        </svg>
      );
    case 'logo':
      return (
        <svg {...frame}>
          {icon.paths.map(({ d, fill, fillRule }) => (
            <path key={d} d={d} fill={fill} fillRule={fillRule} clipRule={fillRule} />
          ))}
        </svg>
      );
    case 'glyph':
      return <Icon name={icon.name} variant={icon.variant ?? 'filled'} size={size} style={{ color }} />;
    case 'google':
      return <GoogleIcon variant="brand" size={size} aria-hidden />;
  }
}
