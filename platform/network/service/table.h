// Tables of the service's database, in which each row is a record.
//
//     constexpr Column<GroupInfo> kColumns[] = {{"name", &GroupInfo::name}, ...};
//     const Table<GroupInfo> kGroups = {"groups", 1, kColumns};
//
// The key consists of the first columns. SQL statements are built only from texts in the code, and values are
// passed as parameters.
// Internal to platform/network.
#pragma once

#include "platform/database/database.h"
#include "platform/network/member.h"

#include <optional>

namespace platform::network {

template <class Record> struct Column {
    const char* name;
    Member<Record> field;
    const char* constraint = "";
};

template <class Record> struct Table {
    const char* name;
    size_t keys; // the number of key columns; a table without a key has one row
    std::span<const Column<Record>> columns;

    void Create(Database& db) const {
        std::string list;
        for (const Column<Record>& column : columns)
            list += std::string(list.empty() ? "" : ", ") + column.name + ' ' + column.constraint;
        if (keys) list += ", PRIMARY KEY (" + Join(0, keys, ", ") + ")";
        db.Run(std::string("CREATE TABLE ") + name + " (" + list + ")");
    }

    // Returns the records that meet a condition, in the order of their keys.
    template <class... Values>
    std::vector<Record> Select(Database& db, const std::string& condition = "1",
                               const Values&... values) const {
        const std::string sql = "SELECT " + Join(0, columns.size(), ", ") + " FROM " + name + " WHERE " +
                                condition + (keys ? " ORDER BY " + Join(0, keys, ", ") : "");
        std::vector<Record> records;
        for (Statement row = db.Query(sql, values...); row.Next();) records.push_back(Read(row));
        return records;
    }

    template <class... Keys> std::optional<Record> Find(Database& db, const Keys&... values) const {
        std::vector<Record> found = Select(db, KeyCondition(), values...);
        return found.empty() ? std::nullopt : std::optional(std::move(found[0]));
    }

    // Adds a record. Returns false if there is already one with the same key.
    bool Insert(Database& db, const Record& record) const {
        std::string marks = "?";
        for (size_t i = 1; i < columns.size(); i++) marks += ", ?";
        return Run(db,
                   std::string("INSERT INTO ") + name + " (" + Join(0, columns.size(), ", ") + ") VALUES (" +
                       marks + ") ON CONFLICT DO NOTHING RETURNING 1",
                   record, 0);
    }

    void Update(Database& db, const Record& record) const {
        const std::string settings = Join(keys, columns.size(), " = ?, ") + " = ?";
        Run(db, std::string("UPDATE ") + name + " SET " + settings + " WHERE " + KeyCondition(), record,
            keys);
    }

    // Deletes the record with this key. Returns false if there is none.
    template <class... Keys> bool Delete(Database& db, const Keys&... values) const {
        return db.Run(std::string("DELETE FROM ") + name + " WHERE " + KeyCondition(), values...) > 0;
    }

    std::string Join(size_t from, size_t to, const char* between) const {
        std::string list;
        for (size_t i = from; i < to; i++) list.append(i > from ? between : "").append(columns[i].name);
        return list;
    }

    std::string KeyCondition() const { return keys ? Join(0, keys, " = ? AND ") + " = ?" : "1"; }

    Record Read(const Statement& row) const {
        Record record;
        for (int i = 0; const Column<Record>& column : columns) {
            column.field.Set(record,
                             column.field.IsText() ? Value(row.Text(i)) : Value(uint64_t(row.Number(i))));
            i++;
        }
        return record;
    }

    // Executes `sql` with the fields of `record` as its parameters. Returns whether the statement has
    // returned a row.
    //
    // The parameters begin with the field of the column `first`. After the last column, they continue with
    // the columns before `first`. Update needs this order, because its statement ends with the key, and the
    // key is in the first columns.
    bool Run(Database& db, const std::string& sql, const Record& record, size_t first) const {
        Statement statement = db.Query(sql);
        for (size_t i = 0; i < columns.size(); i++) {
            const Value value = columns[(first + i) % columns.size()].field.Get(record);
            if (value.isText)
                statement.Bind(int(i + 1), value.text);
            else
                statement.Bind(int(i + 1), int64_t(value.number));
        }
        const bool hasRow = statement.Next();
        if (hasRow) statement.Next(); // The database checks constraints only when the statement ends.
        return hasRow;
    }
};

} // namespace platform::network
