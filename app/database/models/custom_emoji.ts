import { modelOf } from '@/database/objects/model_of';
import { CustomEmojiSchema } from '@/database/schema/server';

export class CustomEmojiModel extends modelOf(CustomEmojiSchema, {
  name: 'name',
}) {}
