/** The home page does without them. */
const teams = () => import('./teams');
type Teams = Awaited<ReturnType<typeof teams>>;

export class TeamsModel {
  static addUserToMyTeam: Teams['addUserToMyTeam'] = async (user) => (await teams()).addUserToMyTeam(user);
  static removeUserFromMyTeam: Teams['removeUserFromMyTeam'] = async (id) => (await teams()).removeUserFromMyTeam(id);
  static onInviteUserToTeamByEmail: Teams['onInviteUserToTeamByEmail'] = async (address) =>
    (await teams()).onInviteUserToTeamByEmail(address);
  static tellTeamMember: Teams['tellTeamMember'] = async (user) => (await teams()).tellTeamMember(user);
}
