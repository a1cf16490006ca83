import { builtinColor, builtinIcon } from '../../platform/brand-icons/builtinIcons.ts';
import { renderBuiltinIcon } from '../../platform/brand-icons/renderBuiltinIcon.tsx';
import {
  AzureDevOpsIcon,
  BitbucketIcon,
  type BrandIconProps,
  GitHubIcon,
  SlackIcon,
} from '../../platform/ui-kit/icon/brand.tsx';

function GitLabIcon({ size }: BrandIconProps) {
  const icon = builtinIcon('gitlab');
  return (
    <span role="img" aria-label="GitLab" style={{ display: 'inline-flex' }}>
      {icon && renderBuiltinIcon(icon, builtinColor('gitlab'), size ?? 24)}
    </span>
  );
}

interface ConnectorPlatformGlyphProps {
  platform?: string | undefined;
  /** In pixels. */
  size?: number;
}

/** The mark of the platform that keeps code or chats. One without a mark gets that of the most common. */
export function ConnectorPlatformGlyph({ platform, size = 18 }: ConnectorPlatformGlyphProps) {
  const look = { variant: 'brand', size } as const;
  switch (platform) {
    case 'slack':
      return <SlackIcon {...look} />;
    case 'gitlab':
      return <GitLabIcon {...look} />;
    case 'bitbucket':
      return <BitbucketIcon {...look} />;
    case 'azure-devops':
      return <AzureDevOpsIcon {...look} />;
    default:
      return <GitHubIcon {...look} />;
  }
}
