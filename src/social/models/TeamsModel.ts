import * as teams from './teams';

export class TeamsModel {
  static addUserToMyTeam = teams.addUserToMyTeam;
  static removeUserFromMyTeam = teams.removeUserFromMyTeam;
  static onInviteUserToTeamByEmail = teams.onInviteUserToTeamByEmail;
  static tellTeamMember = teams.tellTeamMember;
}
