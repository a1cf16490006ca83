import { type ReactNode, type SVGProps, useId } from 'react';

export interface BrandIconProps extends SVGProps<SVGSVGElement> {
  /** In pixels. */
  size?: number;
  title?: string;
  /** One colour, the text's, or the brand's own. */
  variant?: 'monochrome' | 'brand';
}

const square = '0 0 24 24';
const devOps =
  'M0 8.877L2.247 5.91l8.405-3.416V.022l7.37 5.393L2.966 8.338v8.225L0 15.707zm24-4.45v14.651l-5.753 4.9-9.303-3.057v3.056l-5.978-7.416 15.057 1.798V5.415z';
const gitHub =
  'M12 .297c-6.63 0-12 5.373-12 12 0 5.303 3.438 9.8 8.205 11.385.6.113.82-.258.82-.577 0-.285-.01-1.04-.015-2.04-3.338.724-4.042-1.61-4.042-1.61C4.422 18.07 3.633 17.7 3.633 17.7c-1.087-.744.084-.729.084-.729 1.205.084 1.838 1.236 1.838 1.236 1.07 1.835 2.809 1.305 3.495.998.108-.776.417-1.305.76-1.605-2.665-.3-5.466-1.332-5.466-5.93 0-1.31.465-2.38 1.235-3.22-.135-.303-.54-1.523.105-3.176 0 0 1.005-.322 3.3 1.23.96-.267 1.98-.399 3-.405 1.02.006 2.04.138 3 .405 2.28-1.552 3.285-1.23 3.285-1.23.645 1.653.24 2.873.12 3.176.765.84 1.23 1.91 1.23 3.22 0 4.61-2.805 5.625-5.475 5.92.42.36.81 1.096.81 2.22 0 1.606-.015 2.896-.015 3.286 0 .315.21.69.825.57C20.565 22.092 24 17.592 24 12.297c0-6.627-5.373-12-12-12';
const google =
  'M12.48 10.92v3.28h7.84c-.24 1.84-.853 3.187-1.787 4.133-1.147 1.147-2.933 2.4-6.053 2.4-4.827 0-8.6-3.893-8.6-8.72s3.773-8.72 8.6-8.72c2.6 0 4.507 1.027 5.907 2.347l2.307-2.307C18.747 1.44 16.133 0 12.48 0 5.867 0 .307 5.387.307 12s5.56 12 12.173 12c3.573 0 6.267-1.173 8.373-3.36 2.16-2.16 2.84-5.213 2.84-7.667 0-.76-.053-1.467-.173-2.053H12.48z';
const linear =
  'M2.886 4.18A11.982 11.982 0 0 1 11.99 0C18.624 0 24 5.376 24 12.009c0 3.64-1.62 6.903-4.18 9.105L2.887 4.18ZM1.817 5.626l16.556 16.556c-.524.33-1.075.62-1.65.866L.951 7.277c.247-.575.537-1.126.866-1.65ZM.322 9.163l14.515 14.515c-.71.172-1.443.282-2.195.322L0 11.358a12 12 0 0 1 .322-2.195Zm-.17 4.862 9.823 9.824a12.02 12.02 0 0 1-9.824-9.824Z';

export const AzureDevOpsIcon = ({ variant, title = 'Azure DevOps', ...props }: BrandIconProps) => (
  <BrandIcon {...props} title={title} viewBox={square}>
    <path d={devOps} fill={variant === 'brand' ? '#0078D4' : undefined} />
  </BrandIcon>
);

export function BitbucketIcon({ variant, title = 'Bitbucket', ...props }: BrandIconProps) {
  const gradientId = `bitbucket-icon-${useId().replace(/[^\w-]/g, '')}`;
  if (variant !== 'brand') {
    return (
      <BrandIcon {...props} title={title} viewBox="0 0 16 16">
        <path d="M.519.809a.512.512 0 0 0-.512.595l2.175 13.207c.056.333.343.579.681.582H13.3a.515.515 0 0 0 .513-.431l2.18-13.353a.512.512 0 0 0-.512-.594zM9.68 10.353H6.348l-.901-4.709h5.041z" />
      </BrandIcon>
    );
  }
  return (
    <BrandIcon {...props} title={title} viewBox="-1 -14 258 258">
      <linearGradient id={gradientId} x1="108.633%" x2="46.927%" y1="13.818%" y2="78.776%">
        <stop offset="18%" stopColor="#0052CC" />
        <stop offset="100%" stopColor="#2684FF" />
      </linearGradient>
      <path
        fill="#2684FF"
        d="M8.308 0A8.202 8.202 0 0 0 .106 9.516l34.819 211.373a11.155 11.155 0 0 0 10.909 9.31h167.04a8.2 8.2 0 0 0 8.201-6.89l34.82-213.752a8.202 8.202 0 0 0-8.203-9.514zm146.616 152.768h-53.315l-14.436-75.42h80.67z"
      />
      <path
        fill={`url(#${gradientId})`}
        d="M244.61 77.242h-76.916l-12.909 75.36h-53.272l-62.902 74.663a11.1 11.1 0 0 0 7.171 2.704H212.73a8.196 8.196 0 0 0 8.196-6.884z"
      />
    </BrandIcon>
  );
}

export const GitHubIcon = ({ variant, title = 'GitHub', ...props }: BrandIconProps) => (
  <BrandIcon {...props} title={title} viewBox={square}>
    <path d={gitHub} fill={variant === 'brand' ? 'var(--mivren-icon-primary)' : undefined} />
  </BrandIcon>
);

const googleParts = [
  [
    '#4285F4',
    'M29.6 20.2273C29.6 19.5182 29.5364 18.8364 29.4182 18.1818H20V22.05H25.3818C25.15 23.3 24.4455 24.3591 23.3864 25.0682V27.5773H26.6182C28.5091 25.8364 29.6 23.2727 29.6 20.2273Z',
  ],
  [
    '#34A853',
    'M20 30C22.7 30 24.9636 29.1045 26.6181 27.5773L23.3863 25.0682C22.4909 25.6682 21.3454 26.0227 20 26.0227C17.3954 26.0227 15.1909 24.2636 14.4045 21.9H11.0636V24.4909C12.7091 27.7591 16.0909 30 20 30Z',
  ],
  [
    '#FBBC04',
    'M14.4045 21.9C14.2045 21.3 14.0909 20.6591 14.0909 20C14.0909 19.3409 14.2045 18.7 14.4045 18.1V15.5091H11.0636C10.3864 16.8591 10 18.3864 10 20C10 21.6136 10.3864 23.1409 11.0636 24.4909L14.4045 21.9Z',
  ],
  [
    '#E94235',
    'M20 13.9773C21.4681 13.9773 22.7863 14.4818 23.8227 15.4727L26.6909 12.6045C24.9591 10.9909 22.6954 10 20 10C16.0909 10 12.7091 12.2409 11.0636 15.5091L14.4045 18.1C15.1909 15.7364 17.3954 13.9773 20 13.9773Z',
  ],
] as const;

export const GoogleIcon = ({ variant, title = 'Google', ...props }: BrandIconProps) => (
  <BrandIcon {...props} title={title} viewBox={variant === 'brand' ? '10 10 20 20' : square}>
    {variant === 'brand' ? (
      googleParts.map(([fill, d]) => <path key={fill} fill={fill} d={d} />)
    ) : (
      <path d={google} />
    )}
  </BrandIcon>
);

export const LinearIcon = ({ variant, title = 'Linear', ...props }: BrandIconProps) => (
  <BrandIcon {...props} title={title} viewBox={square}>
    <path d={linear} fill={variant === 'brand' ? '#5E6AD2' : undefined} />
  </BrandIcon>
);

const slackParts = [
  [
    '#E01E5A',
    'M27.2 80c0 7.3-5.9 13.2-13.2 13.2S.8 87.3.8 80s5.9-13.2 13.2-13.2h13.2zM33.8 80c0-7.3 5.9-13.2 13.2-13.2s13.2 5.9 13.2 13.2v33c0 7.3-5.9 13.2-13.2 13.2s-13.2-5.9-13.2-13.2z',
  ],
  [
    '#36C5F0',
    'M47 27c-7.3 0-13.2-5.9-13.2-13.2S39.7.6 47 .6s13.2 5.9 13.2 13.2V27zM47 33.7c7.3 0 13.2 5.9 13.2 13.2S54.3 60.1 47 60.1H13.9C6.6 60.1.7 54.2.7 46.9s5.9-13.2 13.2-13.2z',
  ],
  [
    '#2EB67D',
    'M99.9 46.9c0-7.3 5.9-13.2 13.2-13.2s13.2 5.9 13.2 13.2-5.9 13.2-13.2 13.2H99.9zM93.3 46.9c0 7.3-5.9 13.2-13.2 13.2s-13.2-5.9-13.2-13.2V13.8C66.9 6.5 72.8.6 80.1.6s13.2 5.9 13.2 13.2z',
  ],
  [
    '#ECB22E',
    'M80.1 99.8c7.3 0 13.2 5.9 13.2 13.2s-5.9 13.2-13.2 13.2-13.2-5.9-13.2-13.2V99.8zM80.1 93.2c-7.3 0-13.2-5.9-13.2-13.2s5.9-13.2 13.2-13.2h33.1c7.3 0 13.2 5.9 13.2 13.2s-5.9 13.2-13.2 13.2z',
  ],
] as const;

export const SlackIcon = ({ variant, title = 'Slack', ...props }: BrandIconProps) => (
  <BrandIcon {...props} title={title} viewBox="0 0 127 127">
    {slackParts.map(([fill, d]) => (
      <path key={fill} fill={variant === 'brand' ? fill : undefined} d={d} />
    ))}
  </BrandIcon>
);

function BrandIcon({
  size = 24,
  title,
  children,
  ...props
}: Omit<BrandIconProps, 'variant'> & { viewBox: string; children: ReactNode }) {
  return (
    <svg width={size} height={size} fill="currentColor" role="img" aria-label={title} {...props}>
      {children}
    </svg>
  );
}

export const DiscordIcon = ({ variant, title = 'Discord', ...props }: BrandIconProps) => (
  <BrandIcon {...props} title={title} viewBox={square}>
    <path
      fillRule="evenodd"
      fill={variant === 'brand' ? '#5865F2' : undefined}
      d="M4 4.5 8.5 3l.7 1.3h5.6l.7-1.3L20 4.5c3 4.5 4.2 9 3.8 13.5L18 21l-1.3-2.3q-4.7 1.3-9.4 0L6 21 .2 18C-.2 13.5 1 9 4 4.5ZM8 10.5a2.1 2.4 0 1 0 0 4.8 2.1 2.4 0 0 0 0-4.8Zm8 0a2.1 2.4 0 1 0 0 4.8 2.1 2.4 0 0 0 0-4.8Z"
    />
  </BrandIcon>
);
