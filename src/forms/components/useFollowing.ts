import { type Dispatch, type SetStateAction, useState } from 'react';

/** What a component shows and changes itself, until its caller gives another value. */
export function useFollowing<T>(given: T): [T, Dispatch<SetStateAction<T>>] {
  const [own, setOwn] = useState(given);
  const [followed, setFollowed] = useState(given);
  if (given !== followed) {
    setFollowed(given);
    setOwn(given);
  }
  return [own, setOwn];
}
