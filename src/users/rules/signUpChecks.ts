const MIN_PASSWORD_LENGTH = 6;

/** Two characters or more, and no number: people who hurry type digits. */
export function isAcceptableName(name: string): boolean {
  const trimmed = name.trim();
  return trimmed !== '' && name.length >= 2 && Number.isNaN(Number(trimmed));
}

/** One plain address. */
export function isEmailAddress(text: string): boolean {
  return /^[^\s@,;<>]+@[^\s@,;<>]+\.[^\s@,;<>]+$/.test(text.trim());
}

export function isLongEnough(password: string): boolean {
  return password.trim().length >= MIN_PASSWORD_LENGTH;
}
