import { page } from './page';

/** Where an empty day sends people who have never used the app. */
export const learnPage = (): string =>
  page({
    title: 'Your first day with Norim',
    isLong: true,
    body: `
      <p>Norim shows your day from morning to evening. Four kinds of things stand on it.</p>
      <h2>Tasks</h2>
      <p>Press the plus button, write what is to be done and choose a time. Tick the box when it is done.</p>
      <h2>Habits</h2>
      <p>What you want to do again and again. Each press on the ring counts once, and days in a row become a streak.</p>
      <h2>Events</h2>
      <p>They come from the calendar of your phone. Whatever you plan meanwhile stands inside them.</p>
      <h2>Notes</h2>
      <p>For thoughts that needn't be done. With a due date they are on your day, too.</p>
      <h2>Folders</h2>
      <p>Everything lies in a folder. Invite others to one, and you plan it together.</p>
      <h2>Looking ahead</h2>
      <p>Press “Today” at the top to see the whole month.</p>
      <div class="actions"><a class="button" href="/">Open Norim</a></div>`,
  });
