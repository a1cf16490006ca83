export { CredentialRequestEntry as default } from '../../../credentials/CredentialRequestEntry.tsx';
