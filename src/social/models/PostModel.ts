import * as feed from './postFeed';
import * as reactions from './postReactions';
import * as posts from './posts';
import { countPostView } from './postViews';

export class PostModel {
  static createPost = posts.createPost;
  static editPost = posts.editPost;
  static deletePost = posts.deletePost;
  static getSinglePost = posts.getSinglePost;

  static isInFeed = feed.isInFeed;
  static readFeed = feed.readFeed;
  static followFeed = feed.followFeed;
  static readPostCategories = feed.readPostCategories;
  static readPostChoices = feed.readPostChoices;
  static countPostView = countPostView;

  static likePost = reactions.likePost;
  static countProfileVisit = reactions.countProfileVisit;
  static followsPost = reactions.followsPost;
  static followPost = reactions.followPost;
}
