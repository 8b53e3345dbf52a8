export function GoalWizardScreen() {
  return null;
}
