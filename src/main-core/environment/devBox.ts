import { join } from 'node:path';
import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';

/** A box in a container on the developer's own computer. */
export interface DevBoxControlPlane {
  containerName: string;
  image: string;
  imageIsPullable: boolean;
  gatewayUrl: string;
  devBoxRoot: string;
  dockerSocketPath: string;
}

export interface DevBoxOptions {
  isPackaged: boolean;
  isOnCloudAgentVm: boolean;
  dataFolder: string;
  devBoxRoot?: string;
}

export const DEFAULT_DEV_BOX_CONTAINER = 'tamb-dev-box';

export function devBoxControlPlaneFromEnv(
  env: Readonly<Record<string, string | undefined>>,
  { isPackaged, isOnCloudAgentVm, dataFolder, devBoxRoot }: DevBoxOptions,
): DevBoxControlPlane | null {
  if (isPackaged || env.TAMB_DEV_BOX_CONTROL_PLANE === '0') return null;
  const gatewayUrl = env.TAMB_HOST_GATEWAY_URL?.trim() ?? '';
  const hostname = URL.parse(gatewayUrl)?.hostname;
  if (!hostname || !isLoopbackHostname(hostname)) return null;
  const image = env.TAMB_BOX_IMAGE || (isOnCloudAgentVm ? 'tamb-box:cloud-agent' : 'tamb-box:dev');
  return {
    containerName: env.TAMB_DEV_BOX_CONTAINER || DEFAULT_DEV_BOX_CONTAINER,
    image,
    imageIsPullable: namesRegistry(image),
    gatewayUrl,
    devBoxRoot: devBoxRoot ?? join(dataFolder, 'dev-box'),
    dockerSocketPath: env.TAMB_DEV_BOX_DOCKER_SOCKET || '/var/run/docker.sock',
  };
}

/** Without one, the image was built here, and the public registry may hold a stranger's under the same name. */
function namesRegistry(image: string): boolean {
  const [registry = '', ...path] = image.split('/');
  return path.length > 0 && (/[.:]/.test(registry) || registry === 'localhost');
}
