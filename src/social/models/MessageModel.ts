import { openTalk } from './messageTalk';
import * as threads from './messageThreads';

export class MessageModel {
  static openTalk = openTalk;
  static followThreads = threads.followThreads;
  static findOrMakeThread = threads.findOrMakeThread;
  static readThread = threads.readThread;
  static readPost = threads.readPost;
}
