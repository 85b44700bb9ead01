/** Says in a table why it has no rows. */
export function EmptyRow({ columns, children }: { columns: number; children: string }) {
  return (
    <tr>
      <td colSpan={columns}>{children}</td>
    </tr>
  );
}
