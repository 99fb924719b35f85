/*
 * Checks how reportRows flattens a tree of two levels, with children in rows of their own and with
 * the first one joined to its parent's row.
 */
import { expect, test } from 'vitest'
import { type ReportSpec, reportRows } from './report'

const acts = [
  { name: 'Act 1', scenes: [{ heading: 'DAWN' }, { heading: 'NOON' }] },
  { name: 'Act 2', scenes: [] },
]

/**
 * No keys put the first column at level 0; one key puts the second at level 1 and names where an
 * act holds its scenes.
 */
const spec: ReportSpec = {
  columns: [
    { label: 'Act', keys: [], render: (act) => String(act['name']) },
    { label: 'Scene', keys: ['scenes'], render: (scene) => String(scene['heading']) },
  ],
}

test('each node has a row, and what belongs to it follows', () => {
  expect(reportRows(spec, acts).map(({ cells }) => cells)).toEqual([
    ['Act 1', undefined],
    [undefined, 'DAWN'],
    [undefined, 'NOON'],
    ['Act 2', undefined],
  ])
})

test('the first child can share the row above it', () => {
  // NOON follows a row of its own level, so it isn't joined.
  expect(reportRows({ ...spec, joinChildRows: true }, acts).map(({ cells }) => cells)).toEqual([
    ['Act 1', 'DAWN'],
    [undefined, 'NOON'],
    ['Act 2', undefined],
  ])
})
