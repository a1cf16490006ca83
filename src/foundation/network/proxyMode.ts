import { type ProxySettings, proxySettingsOf } from './proxySettings.ts';
import { standardProxyOf, type Variables } from './standardProxy.ts';

export interface ProxyMode {
  /** `inherited` follows the standard variables, as other programs do; `on` without settings asks the system. */
  mode: 'off' | 'on' | 'inherited';
  source: 'env' | 'managed' | 'file' | 'none';
  explicit?: ProxySettings;
  /** Variables that were set and can't be used. */
  ignored?: string[];
}

export interface ProxyWishes {
  env: Variables;
  /** The organisation asks for the system's proxy. */
  managed?: boolean;
  /** So does the user's own configuration. */
  file?: boolean;
}

export function proxyModeFromEnv({ env, managed = false, file = false }: ProxyWishes): ProxyMode {
  const system = env.TAMB_SYSTEM_PROXY ?? '';
  const explicit = proxySettingsOf(env.TAMB_HTTPS_PROXY ?? '', env.TAMB_NO_PROXY);
  const unusable = [
    ['TAMB_SYSTEM_PROXY', !['', '0', '1'].includes(system)],
    ['TAMB_HTTPS_PROXY', Boolean(env.TAMB_HTTPS_PROXY) && !explicit],
    ['TAMB_NO_PROXY', Boolean(env.TAMB_NO_PROXY) && !explicit],
  ] as const;
  const ignored = unusable.flatMap(([name, isUnusable]) => (isUnusable ? [name] : []));
  const decided = (mode: ProxyMode['mode'], source: ProxyMode['source']): ProxyMode => ({
    mode,
    source,
    ...(ignored.length > 0 && { ignored }),
  });

  if (system === '0') return decided('off', 'env');
  if (env.NODE_USE_ENV_PROXY === '1') return decided('inherited', 'env');
  if (explicit) return { ...decided('on', 'env'), explicit };
  if (system === '1') return decided('on', 'env');
  if (managed) return decided('on', 'managed');
  if (file) return decided('on', 'file');
  // People who have set these expect every program to follow, and a failed sign-in advises setting them.
  return standardProxyOf(env) ? decided('inherited', 'env') : decided('off', 'none');
}

/** The proxy in use as far as the variables name it, for advice. */
export function namedProxyOf(env: Variables): string | undefined {
  const { mode, explicit } = proxyModeFromEnv({ env });
  return mode === 'off' ? undefined : (explicit ?? standardProxyOf(env))?.HTTPS_PROXY;
}
