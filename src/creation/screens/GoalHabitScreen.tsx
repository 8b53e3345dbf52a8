export function GoalHabitScreen() {
  return null;
}
