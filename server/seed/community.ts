/*
 * Builds the documents of a sample community as one flat object that maps a document path to its
 * contents; nothing is stored here, the caller gets the object back. Three tables hold the people,
 * the shared folders and the posts, and they refer to one another by plain string keys, which
 * `uidOf` turns into user ids. `community` runs through the folders and the posts, lets a helper
 * turn each entry into several documents, and merges them. Times are counted from `seed.now`, so
 * ages stay the same whenever the seed is built. Counters are taken from the lists themselves and
 * so agree with the documents beside them.
 */
import { DAY } from '@/dates/rules/days';
import { BOARD_TYPE, type GoalRecord, NO_DEADLINE } from '@/folders/records';
import type { PostRecord } from '@/social/records';
import type { UserRecord } from '@/users/records';
import { habitNamed } from './habitTemplates';
import type { Documents, Seed } from './Seed';

/**
 * Taken from `UserRecord`, so a field that changes its type there fails to compile here. The
 * points, badge and tasks done are written by hand and are not worked out from the folders or
 * posts below.
 */
type Person = Pick<UserRecord, 'name' | 'aboutMe' | 'totalPoints' | 'currentBadge' | 'totalTasksDone'>;

/** Beside the template admin, who is "norim". */
export const people: Record<string, Person> = {
  maya: {
    name: 'Maya Lindholm',
    aboutMe: 'Opens a café this spring. Early riser.',
    totalPoints: 1240,
    currentBadge: 'Goal Master',
    totalTasksDone: 212,
  },
  theo: {
    name: 'Theo Marchetti',
    aboutMe: 'Runs, bakes bread, forgets birthdays.',
    totalPoints: 870,
    currentBadge: 'High Achiever',
    totalTasksDone: 143,
  },
  aiko: {
    name: 'Aiko Tanabe',
    aboutMe: 'Learning the guitar, one chord a week.',
    totalPoints: 640,
    currentBadge: 'High Achiever',
    totalTasksDone: 98,
  },
  samuel: {
    name: 'Samuel Okoye',
    aboutMe: 'Teacher. Plans on Sunday, improvises on Monday.',
    totalPoints: 455,
    currentBadge: 'Go-getter',
    totalTasksDone: 77,
  },
  lena: {
    name: 'Lena Hofmann',
    aboutMe: 'Small garden, big tomatoes.',
    totalPoints: 310,
    currentBadge: 'Go-getter',
    totalTasksDone: 52,
  },
  omar: {
    name: 'Omar Haddad',
    aboutMe: 'Saving for a year by the sea.',
    totalPoints: 165,
    currentBadge: 'Achiever',
    totalTasksDone: 31,
  },
};

/**
 * What a folder needs by hand; `folderDocuments` derives ids, dates and totals from it.
 */
interface Folder {
  /**
   * A key for `uidOf`, like each entry of `members`. The owner must not be listed among the
   * members too: the total adds one for the owner, and the member's loop would overwrite the
   * owner's entry.
   */
  owner: string;
  members: string[];
  title: string;
  description: string;
  category: string;
  /**
   * Has to go with `category`, and nothing checks the pair. Posts use the same pairs: health is 1,
   * learning is 2 and home is 8 in both tables.
   */
  code: number;
  background: string;
  /**
   * The order matters: a picture's place in the list gives both its document id and its age.
   */
  pictures: [picture: string, caption: string][];
  /**
   * The place in the list becomes part of the document id, so a task put in the middle moves the
   * ids of those after it. Append new ones at the end to keep the old ids. The same holds for
   * notes and habits.
   */
  tasks: string[];
  notes: string[];
  /**
   * Titles that `habitNamed` takes. They are plain strings, so the compiler does not notice a
   * misspelt one.
   */
  habits: string[];
}

/**
 * Each key becomes the document id under `goals/` and the prefix of the ids inside it. Posts name
 * a folder by this key, so a renamed folder must be renamed in `posts` as well.
 */
const folders: Record<string, Folder> = {
  morning_runners: {
    owner: 'theo',
    members: ['maya', 'samuel'],
    title: 'Morning runners',
    description: 'We run before breakfast, each at their own pace. Join us!',
    category: 'health',
    code: 1,
    background: 'background_noon',
    pictures: [
      ['picture_running', 'Every step counts'],
      ['picture_mountains', 'The autumn race'],
    ],
    tasks: ['Sign up for the autumn race', 'Find a new route by the river'],
    notes: ['Slow is smooth, smooth is fast'],
    habits: ['Exercise', 'Work out'],
  },
  balcony_garden: {
    owner: 'lena',
    members: ['omar'],
    title: 'Garden on the balcony',
    description: 'Tomatoes, herbs and flowers in four square metres.',
    category: 'home',
    code: 8,
    background: 'background_paper',
    pictures: [['picture_garden', 'What it should look like in July']],
    tasks: ['Sow the tomatoes', 'Build a shelf for the herbs', 'Buy soil without peat'],
    notes: ['Basil likes to be watered from below'],
    habits: ['Tidy the house'],
  },
  twenty_books: {
    owner: 'samuel',
    members: ['aiko', 'lena'],
    title: 'Twenty books this year',
    description: 'A reading circle without homework. Tell us what you liked.',
    category: 'learning',
    code: 2,
    background: 'background_dawn',
    pictures: [
      ['picture_books', 'The pile beside the bed'],
      ['picture_coffee', 'Our Sunday place'],
    ],
    tasks: ['Choose the book for next month', 'Return the library books'],
    notes: ['If it bores you after fifty pages, put it away'],
    habits: ['Read'],
  },
  year_by_the_sea: {
    owner: 'omar',
    members: [],
    title: 'A year by the sea',
    description: 'How I save for it, with all the numbers.',
    category: 'travel',
    code: 7,
    background: 'background_sea',
    pictures: [
      ['picture_beach', 'There'],
      ['picture_savings', 'And how to get there'],
    ],
    tasks: ['Compare three towns', 'Ask for unpaid leave', 'Sell the car'],
    notes: ['Rent is half the price in winter'],
    habits: ['Cook something new'],
  },
};

/**
 * The text and category go into the record as they are; the other fields are turned into ids,
 * dates, counters or optional keys by `postDocuments`.
 */
type Post = Pick<PostRecord, 'title' | 'body' | 'categoryId' | 'categoryCode'> & {
  author: string;
  /**
   * Counted back from `now`: 12 gives a creation date of `now - 12 * DAY`.
   */
  daysAgo: number;
  likes: number;
  /**
   * Left out for an ordinary post, which is then stored as a story.
   */
  type?: 'question';
  picture?: string;
  folder?: string;
  isIncognito?: boolean;
  /**
   * Oldest first: the dates rise along the list, and the last text is shown on the post as its
   * latest comment.
   */
  comments?: [author: string, text: string][];
};

/**
 * The keys become document ids under `posts/`. The key `welcome` is also written out in
 * `community` and in `postDocuments`, so it can't be renamed here alone. Its author is the admin,
 * who is not in `people`, so `uidOf` has to know that name too.
 */
const posts: Record<string, Post> = {
  welcome: {
    author: 'norim',
    daysAgo: 12,
    likes: 31,
    categoryId: 'learning',
    categoryCode: 2,
    picture: 'background_mountains',
    title: 'Welcome to the community',
    body: 'Here people tell what they plan, what worked and what didn’t. Ask, answer, and cheer for each other.\n\nA good first post: one goal for this month, and the first small step.',
    comments: [['maya', 'My goal: open the café in May. First step: find chairs!']],
  },
  first_ten: {
    author: 'theo',
    daysAgo: 1,
    likes: 18,
    categoryId: 'health',
    categoryCode: 1,
    picture: 'picture_running',
    folder: 'morning_runners',
    title: 'Ten kilometres without a break!',
    body: 'In January I was out of breath after two. What helped: running so slowly that it felt silly.',
    comments: [
      ['samuel', 'I saw you pass the bakery. You even smiled.'],
      ['maya', 'Next Saturday I come along.'],
    ],
  },
  evening_plan: {
    author: 'maya',
    daysAgo: 2,
    likes: 24,
    categoryId: 'career',
    categoryCode: 3,
    picture: 'picture_desk',
    title: 'I plan my day the evening before',
    body: 'Three tasks, no more. In the morning I just begin. The rest of the list may wait, and mostly it can.',
    comments: [['omar', 'Three! I always write down ten and do two.']],
  },
  guitar_help: {
    author: 'aiko',
    daysAgo: 3,
    likes: 9,
    categoryId: 'creativity',
    categoryCode: 6,
    picture: 'picture_guitar',
    type: 'question',
    title: 'How do you keep practising?',
    body: 'The first weeks were easy. Now the guitar stands in the corner and looks at me. What gets you going again?',
    comments: [
      ['lena', 'Leave it out of its case, where you drink your coffee.'],
      ['theo', 'Five minutes only. It never stays at five.'],
    ],
  },
  tomatoes: {
    author: 'lena',
    daysAgo: 4,
    likes: 15,
    categoryId: 'home',
    categoryCode: 8,
    picture: 'picture_garden',
    folder: 'balcony_garden',
    title: 'The first tomatoes are up',
    body: 'Eleven of twelve seeds. The twelfth is thinking about it.',
  },
  quiet_hour: {
    author: 'samuel',
    daysAgo: 6,
    likes: 21,
    categoryId: 'family',
    categoryCode: 5,
    title: 'An hour without screens',
    body: 'Since last week all phones sleep in the kitchen from eight o’clock. The children complained for two evenings. Now they fetch the board games by themselves.',
    comments: [['aiko', 'I will try this. Alone, with my cat.']],
  },
  half_way: {
    author: 'omar',
    daysAgo: 8,
    likes: 12,
    categoryId: 'money',
    categoryCode: 4,
    picture: 'picture_savings',
    folder: 'year_by_the_sea',
    title: 'Half of it is saved',
    body: 'What made the difference was not coffee. It was the three subscriptions that I had forgotten.',
  },
  hard_week: {
    author: 'aiko',
    daysAgo: 9,
    likes: 27,
    categoryId: 'health',
    categoryCode: 1,
    isIncognito: true,
    title: 'A hard week',
    body: 'I did none of what I had planned. I slept, walked and talked to a friend. Maybe that was the plan.',
    comments: [['maya', 'That counts. It counts a lot.']],
  },
  next_book: {
    author: 'samuel',
    daysAgo: 11,
    likes: 7,
    categoryId: 'learning',
    categoryCode: 2,
    picture: 'picture_books',
    folder: 'twenty_books',
    type: 'question',
    title: 'What should we read next?',
    body: 'Something short, please. And with a dog, if possible.',
    comments: [['lena', 'With a dog that lives to the end!']],
  },
};

/**
 * `Object.assign` lets a later document replace an earlier one at the same path without a word.
 * The paths stay apart because each is built from the key of its own table entry, under `goals/`,
 * `posts/` or a user's timeline.
 */
export function community(seed: Seed): Documents {
  // The pinned post is recorded twice, here by its id and on the post itself as `isPinned`. Change
  // both together.
  const documents: Documents = { 'ADMIN/PINNED_POST': { postId: 'welcome' } };
  for (const [id, folder] of Object.entries(folders)) Object.assign(documents, folderDocuments(id, folder, seed));
  for (const [id, post] of Object.entries(posts)) Object.assign(documents, postDocuments(id, post, seed));
  documents['challenges/seven_mornings'] = challenge(seed);
  return documents;
}

/**
 * Returns the folder, its users, their timeline entries and its contents. For `morning_runners`
 * that makes 14 documents: the folder, two for the owner, two for each of two members, and two
 * tasks, one note, two habits and two pictures.
 */
function folderDocuments(id: string, folder: Folder, { file, uidOf, now }: Seed): Documents {
  const { title, description, category, code } = folder;
  // `uidOf` is taken off the seed and handed to `map` bare, so it has to work without `this`, and
  // it also receives the index as a second argument.
  const [owner, members] = [uidOf(folder.owner), folder.members.map(uidOf)];
  // Shared by the folder and the owner's timeline entry, so both tell the same dates: thirty days
  // old, last changed one day ago.
  const since = { userId: owner, dateCreated: now - 30 * DAY, lastUpdated: now - DAY };
  const path = `goals/${id}`;
  // The id is left out because it is already in the path. The type makes the compiler ask for the
  // record's other required fields. The totals come from the lists: `morning_runners` gets 1 + 2 =
  // 3 users, two tasks, one note, two images and two routines.
  const goal: Omit<GoalRecord, 'id'> = {
    ...since,
    title,
    description,
    typeCode: BOARD_TYPE.FOLDER,
    type: 4,
    access_level: 'PUBLIC',
    isCompleted: false,
    isMarkedCompletedByOwner: false,
    hasDeadLine: false,
    deadLineDate: NO_DEADLINE,
    bgColors: ['#53A5DB', '#93C7E8'],
    fixedGoalBackground: file(folder.background),
    categoryId: category,
    categoryCode: code,
    categoryNameForSearch: category,
    rank: -1,
    totalUsers: 1 + members.length,
    totalTasks: folder.tasks.length,
    totalNotes: folder.notes.length,
    totalImages: folder.pictures.length,
    totalRoutines: folder.habits.length,
    totalReadings: 0,
  };
  // Ownership is written from both sides: under the folder, who belongs to it, and under the user,
  // which folders are theirs. Both have to exist for each person, or one side would not know of
  // the other.
  const documents: Documents = {
    [path]: { ...goal },
    [`${path}/users/${owner}`]: { status: 'OWNER', dateCreated: since.dateCreated, isCompleted: false },
    [`users/${owner}/timeline/${id}`]: { ...since, goalId: id, type: 'PUBLIC', isCompleted: false },
  };
  // Members join twenty days ago, ten days after the folder was made. In the timeline entry
  // `userId` is the folder's owner, not the member, whose id is only in the path. A folder without
  // members, such as `year_by_the_sea`, skips this loop.
  for (const uid of members) {
    const dates = { dateCreated: now - 20 * DAY, lastUpdated: now - 20 * DAY };
    documents[`${path}/users/${uid}`] = { ...dates, status: 'ACCEPTED', isCompleted: false };
    documents[`users/${uid}/timeline/${id}`] = {
      ...dates,
      userId: owner,
      goalId: id,
      type: 'JOINED',
      isCompleted: false,
    };
  }
  // `i` counts from zero, so the first item is two days old, the second three, and so on: later
  // ones in the list are older. The two days also keep the creation date before `lastUpdated`,
  // which is one day ago. From the twenty-ninth item on, one would be as old as its folder or
  // older.
  const item = (i: number) => ({ userId: owner, goalId: id, dateCreated: now - (i + 2) * DAY, lastUpdated: now - DAY });
  // Apps know them by their ids alone: of two folders with the same ones, whoever joins both would see one's.
  for (const [i, text] of folder.tasks.entries())
    documents[`${path}/task/${id}_${i + 1}`] = { ...item(i), text, isCompleted: false, hasDueDate: false };
  // A note and a task may share an id such as `twenty_books_1`, since they lie in different
  // collections.
  for (const [i, text] of folder.notes.entries())
    documents[`${path}/diary/${id}_${i + 1}`] = { ...item(i), text, filesArray: [] };
  // Habits don't use `item`: they start with the folder, thirty days ago, and belong to its owner.
  // `goalId` stands after the spread so that it wins over one that the habit might bring along.
  for (const [i, habit] of folder.habits.entries())
    documents[`${path}/routine/${id}_${i + 1}`] = { ...habitNamed(habit, owner, now - 30 * DAY), goalId: id };
  // Dated like the tasks, but written out, because a picture carries no `goalId` and no
  // `lastUpdated`.
  for (const [i, [picture, caption]] of folder.pictures.entries())
    documents[`${path}/images/${id}_${i + 1}`] = {
      url: file(picture),
      caption,
      type: 'image',
      userId: owner,
      dateCreated: now - (i + 2) * DAY,
    };
  return documents;
}

/**
 * Returns the post, its author's entry below it and one message for each comment, so `first_ten`
 * gives four documents.
 */
function postDocuments(id: string, post: Post, { file, uidOf, now }: Seed): Documents {
  // The empty list as a default lets the count and the loop below work for posts without comments.
  const { title, body, categoryId, categoryCode, likes, comments = [], isIncognito = false } = post;
  const [userId, dateCreated] = [uidOf(post.author), now - post.daysAgo * DAY];
  const path = `posts/${id}`;
  // Each optional part is spread only if its condition holds. Spreading `undefined`, `false` or 0
  // adds nothing, so the key is absent rather than empty. `guitar_help` becomes a question with
  // code 2, two comments and the second one's text as the latest; `tomatoes` becomes a story with
  // code 1, a total of 0 and no `hasComments`.
  const record: Omit<PostRecord, 'id'> = {
    userId,
    dateCreated,
    lastUpdated: dateCreated,
    title,
    body,
    categoryId,
    categoryCode,
    postTypeId: post.type ?? 'story',
    postTypeCode: post.type ? 2 : 1,
    isIncognito,
    isHelpArticle: false,
    isNorimfied: false,
    isHTML: false,
    totalViews: 0,
    totalImpressions: 0,
    totalLikes: likes,
    totalComments: comments.length,
    totalProfileVisitsFromPost: 0,
    attachmentCollectionName: null,
    attachmentId: null,
    ...(id === 'welcome' && { isPinned: true }),
    ...(post.picture && { imageUrl: file(post.picture) }),
    ...(post.folder && { goalId: post.folder }),
    ...(comments.length && { hasComments: true, latestComment: comments.at(-1)?.[1] }),
  };
  // The author gets an entry as owner below the post, with the post's own date.
  const documents: Documents = {
    [path]: { ...record },
    [`${path}/users/${userId}`]: {
      userId,
      dateCreated,
      lastUpdated: dateCreated,
      status: 'OWNER',
      shouldReceivePostNotifications: true,
    },
  };
  // Messages are numbered from one and come an hour apart, in milliseconds: the first an hour
  // after the post, the second two hours after. A long list on a recent post would run past `now`.
  for (const [i, [author, text]] of comments.entries())
    documents[`${path}/messages/${i + 1}`] = {
      text,
      userId: uidOf(author),
      dateCreated: dateCreated + (i + 1) * 3_600_000,
    };
  return documents;
}

/**
 * Returns a single document; the caller chooses its path.
 */
function challenge({ file, uidOf, now }: Seed) {
  // The place in the list is the day, so the seven entries make up the week that the description
  // promises.
  const tasks = [
    'Plan tomorrow',
    'Get up at the first ring',
    'Drink a glass of water',
    'Ten minutes outside',
    'Breakfast without a phone',
    'Write down one good thing',
    'Do the hardest task first',
  ];
  // Resolved once, so that the stored list and `totalUsers` can't differ.
  const users = ['maya', 'theo', 'lena'].map(uidOf);
  // `tasks` is stored as a JSON string, not as an array. Inside, each day is a list of its own
  // with one task, so it begins with `[[{"day":1,"progress":0,"title":"Plan tomorrow"}]`. The
  // challenge starts now and was made two days earlier.
  return {
    title: 'Seven good mornings',
    description: 'One small thing each morning for a week.',
    imageUrl: file('background_dawn'),
    tasks: JSON.stringify(tasks.map((title, i) => [{ day: i + 1, progress: 0, title }])),
    startDate: now,
    isRealTime: false,
    isOnGoing: true,
    dateCreated: now - 2 * DAY,
    isPublished: true,
    createdBy: uidOf('norim'),
    users,
    totalUsers: users.length,
    totalUserWhoCompletedThis: 0,
  };
}
