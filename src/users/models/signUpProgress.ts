/** Whether somebody is on the way through sign-up. A restart forgets it. */
export const signUpProgress = { isOn: false };
