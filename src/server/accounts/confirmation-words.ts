/*
 * Makes tokens of random words from a fixed list. The words are drawn with crypto's randomInt,
 * which is unpredictable and favours no index, and the same word may come up twice in a token.
 */
import { randomInt } from 'node:crypto'

/**
 * Split at whitespace into an array once, when the module loads. Without the trim, the line breaks
 * at both ends would add two empty words, and a token could have a gap between its hyphens. New
 * words belong in lower case and without hyphens, like those here, since the hyphen separates
 * words: four draws give something like acorn-maple-river-sail.
 */
const words = `
  acorn actor amber anchor angle apple april arrow artist atlas attic autumn badge bagel baker bamboo banjo basil
  basket beach beacon bell berry bicycle bird biscuit blanket blossom blue boat bonnet book bottle branch bread
  breeze brick bridge bronze brook brush bubble bucket button cabin cactus camel camera candle canoe canyon
  captain carpet carrot castle cedar cello chalk cherry chess chimney cinema circle citrus clay clever cliff clock
  cloud clover coast cobalt cocoa comet compass copper coral corner cotton cousin cradle crayon cricket crown
  crystal cupboard curtain daisy dancer dawn desert diamond dolphin donkey dragon drum eagle early easel echo
  elbow elm ember emerald engine evening fabric falcon feather fence fern ferry fiddle field fig finch flag flame
  flute forest fossil fountain fox friend frost galaxy garden garlic ginger glacier globe glove goose granite
  grape gravel green guitar hammer harbor harvest hazel hedge helmet heron hill honey horizon hotel island ivory
  jacket jade jasmine jigsaw journey juniper kettle kitten ladder lagoon lake lantern lark lavender lemon letter
  lilac linen lion lobster locket lunar magnet mango maple marble market meadow melon melody mill mint mirror
  mitten moon morning moss mountain muffin museum needle nest novel nutmeg oak ocean olive opera orange orchard
  orchid otter oven owl oyster paddle palace panda paper parade parrot pasta peach pearl pebble pencil pepper
  piano picnic pigeon pillow pine planet plum pocket poem pond poppy potato prairie puzzle quartz quiet quill
  rabbit radish rain raven ribbon river robin rocket rose ruby saddle saffron sail
`
  .trim()
  .split(/\s+/)

/** Words joined by hyphens: a token that people can read in one window and type in another. */
export const newWordToken = (count = 4): string =>
  Array.from({ length: count }, () => words[randomInt(words.length)]).join('-')
