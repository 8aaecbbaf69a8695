/** The faces and signs that can be put into a message. */
export const emoji = [
  ...'😀😃😄😁😆😅🤣😂🙂😉😊😇🥰😍😘😋😜🤪🤗🤭🤔🤐😐😏😒🙄😬😌😔😴😷🤒🤧🥵🥶😵🥳😎🤓😕😟🙁😮😳🥺😢😭😱😖😓😩😤😡',
  ...'👍👎👌✌🤞🤝👏🙏💪👋👇👆🎉🎁🌹🍻☕🎂🔥⭐💯✅❌❓💡📌⏰🚚',
]
