import { isOneOf } from '../../../foundation/validate/records.ts';
import type { GetMeResponse } from '../../../proto/duzaziru/v1/account_pb.js';
import type { ProfilePhoto } from '../auth/profiles/profileEdits.ts';
import type { MivrenProfile } from '../auth/profiles/profiles.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { type DashboardClient, dashboardClient, shortTimeout } from './dashboard.ts';
import { reportReadingFailure } from './reportFailure.ts';

/** The team of the people who make the app. Known by its number, since any team may take its name. */
const STAFF_TEAM_ID = 1;
const UPLOAD_TIMEOUT_MS = 60_000;

export async function fetchMivrenProfile(access: BackendAccess): Promise<MivrenProfile> {
  const dashboard = dashboardClient(access);
  const [me, isVeltamordUser] = await Promise.all([
    dashboard.getMe({}, shortTimeout),
    readIsStaff(dashboard),
  ]);
  const { displayName, email, profilePictureUrl } = textsOf(me);
  const accountType = accountTypeOf(me);
  return {
    ...(displayName && { displayName }),
    ...(email && { email }),
    ...(profilePictureUrl && { profilePictureUrl }),
    isVeltamordUser,
    isWorkAccount: me.isEnterpriseUser === true || me.teamId !== undefined || accountType === 'work',
    ...(accountType && { connectorAccountType: accountType }),
  };
}

export async function updateProfileName(access: BackendAccess, name: string): Promise<void> {
  await dashboardClient(access).updateAccountName({ name }, shortTimeout);
}

/** Answers with the picture's address. */
export async function uploadProfilePicture(access: BackendAccess, photo: ProfilePhoto): Promise<string> {
  const { profilePictureUrl } = await dashboardClient(access).updateProfilePhoto(photo, {
    timeoutMs: UPLOAD_TIMEOUT_MS,
  });
  return profilePictureUrl;
}

async function readIsStaff(dashboard: DashboardClient): Promise<boolean> {
  try {
    const { teams } = await dashboard.getTeams({}, shortTimeout);
    return teams.some(({ id }) => id === STAFF_TEAM_ID);
  } catch (error) {
    reportReadingFailure('teams-membership', error);
    return false;
  }
}

const textsOf = ({ firstName = '', lastName = '', email = '', profilePictureUrl = '' }: GetMeResponse) => ({
  displayName: `${firstName.trim()} ${lastName.trim()}`.trim(),
  email: email.trim(),
  profilePictureUrl: profilePictureUrl.trim(),
});

/** Whether the email address is at a company's own domain or at a public mail service. */
const accountTypeOf = ({ email, emailIsSynthetic, emailDomainType }: GetMeResponse) =>
  email?.trim() && !emailIsSynthetic && isOneOf(['work', 'personal'], emailDomainType)
    ? emailDomainType
    : undefined;
