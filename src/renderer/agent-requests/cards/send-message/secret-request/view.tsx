export { SecretRequestCard as default } from '../../../secrets/SecretRequestCard.tsx';
